import { clients } from '../accounts/clients.ts';
import { at, day, demo, monday, type Demo } from '../demo.ts';
import { isWorkday } from './figures/jours.ts';
import { accord } from '../french.ts';

const employe = 2;
const [received, inProcess, accepted, refused] = [0, 1, 2, 3];
const conges = ['Vacances', 'Congé personnel', 'Rendez-vous médical', 'Formation'];

/** What the office deals with: leave requests, SMS and their answers, doors and a silent board, files sent to the province. */
export default demo(430_000, (d) => {
  if (d.client === 'bureau') return;
  addLeaveRequests(d);
  addSms(d);
  if (d.client !== 'cpe') return;
  addDoors(d);
  addTransfers(d);
});

function addLeaveRequests(d: Demo) {
  const types = conges.map((description) => d.add('demande_employe_type', { description }).id!);
  const employees = d.all('personne', { personne_type_id: employe, statut: 208 }).slice(0, 6);
  for (const [i, { id, prenom, usager, installation_id }] of employees.entries()) {
    const statut = [received, received, inProcess, accepted, accepted, refused][i]!;
    const date = at(day(-3 - i * 4), '12:15');
    const demande_employe_id = d.add('demande_employe', {
      personne_id: id,
      bc_id: clients[d.client].id,
      installation_id,
      courriel_employe: usager,
      date,
      statut,
      statut_date: statut === received ? date : day(-1 - i),
      etat: 1,
      demande_employe_type_id: types[i % types.length],
      raison: i % 2 ? 'Voyage en famille' : null,
    }).id!;
    let first = monday(day(20 + i * 7));
    while (!isWorkday(d, first)) first = day(1, first);
    for (let n = 0; n <= i % 3; n++)
      d.add('demande_employe_date', { demande_employe_id, date: day(n, first) });
    const say = (type: number, de: string, message: string) =>
      d.add('demande_employe_conversation', { demande_employe_id, date, type, de, message });
    say(0, prenom!, 'Bonjour, est-ce possible pour ces dates?');
    if (statut !== received) say(1, 'Direction', 'Je vérifie les remplacements et je te reviens.');
  }
}

/** Three months of messages to parents, most of them answered. */
function addSms(d: Demo) {
  const children = d.all('personne', { personne_type_id: -1, statut: 208 });
  for (let ago = 90; ago > 0; ago--) {
    if (!isWorkday(d, day(-ago)) || d.random() < 0.4) continue;
    const child = d.pick(children);
    const personne_id = d.one('personne_lien', { personne_id: child.id })?.personne_liee_id;
    const parent = personne_id && d.one('personne', { id: personne_id });
    if (!parent) continue;
    const date = day(-ago);
    const answer = d.random() < 0.7 ? d.pick(['OUI', 'Oui', 'Oui, il est malade', 'NON, on arrive']) : null;
    d.add('message_destinataire', {
      personne_id,
      to: parent.telephone3,
      date_sent: at(date, '09:31'),
      body_final: `${child.prenom} n'est pas encore arrivé${accord(child)} au service de garde. Répondez OUI si son absence est prévue.`,
      date_answered: answer && at(date, d.pick(['09:34', '09:52', '10:20'])),
      answer,
    });
  }
}

function addDoors(d: Demo) {
  const [site] = d.all('installation');
  const { id: installation_id } = site!;
  d.add('tableau', { type: 2, ip: '198.51.100.40', description: 'Porte principale', installation_id });
  d.add('tableau', { type: 2, ip: '198.51.100.41', description: 'Porte de la cour', installation_id });
  const computer = d.add('bc_remote_access', {
    id_serveur: 'COUR-1',
    ip_locale: '192.168.1.30',
    version: 7,
    error_margin_presence: 40,
    bc_id: clients[d.client].id,
  });
  const { id: tableau_id } = d.add('tableau', {
    type: 1,
    ip: '198.51.100.30',
    description: 'Sortie de la cour',
    installation_id,
    bc_remote_access_id: computer.id,
    tableau_count: 1,
  });
  d.add('tableau_panne', { tableau_id, start_time: at(day(-1), '17:42') });
}

function addTransfers(d: Demo) {
  const [missing] = [
    ['E-102', "Le numéro d'assurance maladie du parent manque."],
    ['E-207', "L'entente commence avant la naissance de l'enfant."],
  ].map(([code, description]) => d.add('csg_log_code', { code, description }).code);
  for (const [i, { id: personne_id }] of d.all('personne', { personne_type_id: -1 }).slice(0, 8).entries()) {
    const id_transaction = `T${20_000 + i}`;
    const failed = i === 5;
    d.add(i % 3 ? 'csg_log_parentenfant_upd' : 'csg_log_parentenfant_add', {
      id_transaction,
      personne_id,
      date_transaction: at(day(-2 - i * 5), '22:05'),
      code_retour: failed ? 1 : 0,
    });
    if (failed) d.add('csg_log_code_detail', { id_transaction, code: missing });
  }
}
