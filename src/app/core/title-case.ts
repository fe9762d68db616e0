import { TitleCasePipe } from '@angular/common';

const pipe = new TitleCasePipe();

/** Like Angular's pipe of this name. Returns an empty text if there is none. */
export const titleCase = (text?: string | null) => pipe.transform(text) ?? '';
