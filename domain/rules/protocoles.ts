import { typeDocument } from '../entities/codes.ts';

/** What parents agree to when they sign a protocol: "J'autorise", the office's name, this, and the product. */
export const accords: Readonly<Record<number, string>> = {
  [typeDocument.acetaminophene]:
    "à administrer à mon enfant, conformément au présent protocole, de l'acétaminophène vendu sous la marque commerciale suivante :",
  [typeDocument.insectifuge]:
    "à appliquer sur mon enfant, conformément au présent protocole, l'insectifuge vendu sous la marque commerciale suivante :",
  [typeDocument.solaire]:
    'à administrer, conformément au présent protocole, les crèmes solaires sans PABA vendues sous les noms commerciaux suivants :',
};
