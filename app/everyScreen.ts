/**
 * Small pieces that most screens use. Named here, they come with the application's first file; else each of them is a
 * file of its own, and the first visit of a screen opens thirty more.
 */
import '#domain/rules/cycle';
import '#domain/rules/durees';
import '#domain/rules/noms';
import '#domain/rules/periodePaie';
import '#kit/avatar/avatar';
import '#kit/entities/live';
import '#kit/fields/check';
import '#kit/fields/choice';
import '#kit/fields/field';
import '#kit/fields/onDay';
import '#kit/gestures/focusMe';
import '#kit/values/toggled';
import './common/choices.ts';
import './common/dates.ts';
import './common/modal/frame.ts';
import './common/names.ts';
import './common/texts.ts';
import './common/working.ts';
import './services/desktopLink.ts';
import './services/questions.ts';
