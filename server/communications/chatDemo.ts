import { typePersonne } from '#domain/entities/codes';
import type { ClientName } from '../accounts/clients.ts';
import type { Databases } from '../databases.ts';
import { type ChatAccount, chatOf } from './chatAccounts.ts';

const hour = 3600_000;

/** The directors of the three organisations write to one another, and the centre's team has a conversation of its own. */
export function addDemoChat({ common, databases }: Databases): void {
  const chat = chatOf(common);
  if (chat.isUsed()) return;
  const accountOf = (client: ClientName, usager: string): ChatAccount => {
    const { id, nom, prenom } = databases[client].one('personne', { usager })!;
    return chat.open({ client, personne_id: id!, name: `${prenom} ${nom}`, email: usager });
  };
  const direction = accountOf('cpe', 'direction@demo.example');
  const team = databases.cpe
    .all('personne', { personne_type_id: typePersonne.employe })
    .filter(({ usager }) => usager && usager !== 'educatrice@demo.example' && !usager.startsWith('multi'))
    .slice(0, 8)
    .map(({ usager }) => accountOf('cpe', usager!));

  const say = (conversation: string, lines: readonly (readonly [ChatAccount, number, string])[]) => {
    for (const [author, ago, text] of lines) {
      const date = new Date(Date.now() - ago * hour).toISOString();
      chat.write(author, conversation, { id: `${conversation} ${ago}`, text, date });
    }
  };
  const sortie = chat.addGroup(direction, 'Sortie à la cabane à sucre');
  const [first, second, third] = team.map(({ id }) => id) as [string, string, string];
  chat.addParticipants(direction, sortie, [first, second, third]);
  say(sortie, [
    [direction, 50, "Bonjour! L'autobus est réservé pour 9 h 15. Qui peut préparer les collations?"],
    [team[0]!, 48.5, "Je m'en occupe avec les Écureuils."],
    [team[1]!, 47, "Il reste trois autorisations à signer, je relance les parents aujourd'hui."],
    [direction, 26, 'Merci à vous deux!'],
  ]);
  const others = [
    accountOf('ecole', 'ecole@demo.example'),
    accountOf('bureau', 'bureau@demo.example'),
  ] as const;
  say(chat.addPrivate(direction.id, others[0].id), [
    [others[0], 30, 'Avez-vous encore de la place pour deux fratries en août?'],
    [direction, 29, 'Une place chez les 4 ans. Je vous confirme la deuxième vendredi.'],
  ]);
  say(chat.addPrivate(direction.id, others[1].id), [
    [others[1], 5, "Le calendrier des visites du printemps est prêt. Je vous l'envoie cet après-midi."],
  ]);
}
