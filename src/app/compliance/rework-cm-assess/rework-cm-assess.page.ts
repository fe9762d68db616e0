import { Component } from '@angular/core';
import { AskedComponent } from '../asked.component';
import { ReworkComponent } from './rework.component';

@Component({
  selector: 'app-rework-cm-assess',
  imports: [AskedComponent, ReworkComponent],
  template: `<app-asked
    ><ng-template><app-rework /></ng-template
  ></app-asked>`,
})
export class ReworkCmAssessPage {}
