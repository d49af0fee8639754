/**
 * Imported before everything else: dates are kept as local times, and a process reads its zone only once.
 */
process.env['TZ'] = 'America/Montreal';
