import { Component } from '@angular/core';
import { AskedComponent } from '../asked.component';
import { AssessComponent } from './assess.component';

@Component({
  selector: 'app-qa-cm-assess',
  imports: [AskedComponent, AssessComponent],
  template: `<app-asked
    ><ng-template><app-assess /></ng-template
  ></app-asked>`,
})
export class QaCmAssessPage {}
