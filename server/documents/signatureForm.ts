import { type Html, html, requestId } from '../html.ts';

/** A pad below some fields. It needs no library: strokes on a canvas, which leaves as a picture. */
export const signatureForm = (more: Html) =>
  html`<style>
      canvas {
        box-sizing: border-box;
        display: block;
        width: 100%;
        height: 9rem;
        border: 1px solid #6f7978;
        border-radius: 8px;
        touch-action: none;
      }
    </style>
    <form method="post">
      ${requestId()} ${more}
      <p id="ici">Signez ici :</p>
      <canvas width="684" height="288" role="img" aria-labelledby="ici"></canvas>
      <p class="error" id="vide" role="alert" hidden>Une signature est obligatoire.</p>
      <input type="hidden" name="signature" />
      <button type="button" class="quiet">Effacer</button>
      <button>Signer</button>
    </form>
    <script>
      const canvas = document.querySelector('canvas');
      const pen = canvas.getContext('2d');
      const missing = document.querySelector('#vide');
      let drawn = false;
      pen.strokeStyle = '#1e4f7a';
      pen.lineWidth = 4;
      pen.lineCap = pen.lineJoin = 'round';
      const at = (event) => {
        const place = canvas.getBoundingClientRect();
        return [
          ((event.clientX - place.left) * canvas.width) / place.width,
          ((event.clientY - place.top) * canvas.height) / place.height,
        ];
      };
      canvas.onpointerdown = (event) => {
        canvas.setPointerCapture(event.pointerId);
        pen.beginPath();
        pen.moveTo(...at(event));
      };
      canvas.onpointermove = (event) => {
        if (!canvas.hasPointerCapture(event.pointerId)) return;
        pen.lineTo(...at(event));
        pen.stroke();
        drawn = true;
        missing.hidden = true;
      };
      document.querySelector('button.quiet').onclick = () => {
        pen.clearRect(0, 0, canvas.width, canvas.height);
        drawn = false;
      };
      document.querySelector('form').onsubmit = (event) => {
        if (drawn) {
          event.target.elements.signature.value = canvas.toDataURL('image/png');
        } else {
          event.preventDefault();
          missing.hidden = false;
        }
      };
    </script>`;
