import { inject, signal } from '@angular/core';
import type { Entity } from '#domain/entities/index';
import { saveAtOnce } from '../../../layout/saveAtOnce.ts';
import { Datacontext } from '../../../services/datacontext.ts';

/** The parameters that hold for the whole service, each saved as it is chosen. The first choice of a new service makes them. */
export function parametresClient() {
  const { horaires } = inject(Datacontext);
  const change = saveAtOnce();
  const param = signal<Entity<'liste_rappel_param'> | null>(null);
  return {
    param: param.asReadonly(),
    load: async () => param.set(await horaires.getParam(true)),
    /** True: saved. What is refused goes back. */
    set: async (values: Partial<Entity<'liste_rappel_param'>>): Promise<boolean> => {
      const known = param();
      const isSaved = await change(() => param.set(Object.assign(known ?? horaires.createParam(), values)));
      if (!isSaved) param.set(known);
      return isSaved;
    },
  };
}
