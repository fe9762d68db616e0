import { TitleCasePipe } from '@angular/common';

const pipe = new TitleCasePipe();

/** As the pipe of this name writes it; what is missing is an empty text. */
export const titleCase = (text?: string | null) => pipe.transform(text) ?? '';
