import { Component } from '@angular/core';

/** In the place of signatures for which the window has no room. */
@Component({
  selector: 'app-too-narrow',
  template: `
    <p>La largeur de l'écran est trop petite pour afficher les signatures.</p>
    <p>Essayer de mettre votre appareil en mode paysage.</p>
  `,
})
export class TooNarrow {}
