/** What browsers say of a part of an application whose file has not come. */
export const missingFile = /dynamically imported module|module script failed/i;
