import DOMPurify from 'dompurify';
import { type Markup, trusted } from './markup.ts';

/** What written messages need. Positions and addresses in styles could cover the page or report who reads it. */
const allowedStyles =
  /^(?:color|background-color|font-(?:size|weight|style|family)|text-(?:align|indent|decoration(?:-[a-z]+)?)|line-height|width|height|(?:margin|padding|border)(?:-[a-z-]+)?|vertical-align|list-style-type)$/;

const purify = DOMPurify(window);
purify.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName === 'A' && element.hasAttribute('href')) {
    element.setAttribute('target', '_blank');
    element.setAttribute('rel', 'noopener noreferrer');
  }
  const style = (element as HTMLElement).style;
  if (!style) return;
  for (const name of [...style]) {
    if (!allowedStyles.test(name) || /url\(/i.test(style.getPropertyValue(name))) style.removeProperty(name);
  }
});

/** The one way from markup that people or the server wrote to markup that is shown. */
export const sanitize = (markup: string | null | undefined): Markup =>
  trusted(
    purify.sanitize(markup ?? '', {
      USE_PROFILES: { html: true },
      FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
      ALLOW_DATA_ATTR: false,
    }),
  );
