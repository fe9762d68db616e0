import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { OpenPermitService } from '../../permits/open-permit';

/** The frame of a new permit's steps. */
@Component({
  selector: 'app-hrpermit',
  imports: [RouterOutlet],
  providers: [OpenPermitService],
  template: `<router-outlet />`,
})
export class HrpermitPage {}
