import { demo } from '../demo.ts';

/** The period of the days without classes. It has no hours, so that it never takes the place of one of every day. */
export default demo(655_000, (d) => {
  if (d.client === 'ecole')
    d.add('service', { description: 'Journée pédagogique', import_key: 'PED', depart_auto: false });
});
