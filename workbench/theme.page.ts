/*
 * Supplies the data, form and actions for a page that gathers the theme's elements. Sample permits
 * cover the statuses, and a small form starts in its error state. Each message entry pairs a name
 * with a function that calls one of the injected services, so nothing pops up until its `show`
 * runs.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { DialogsService } from '../src/app/core/ui/dialogs.service';
import { OverlayService } from '../src/app/core/ui/overlay.service';
import { PasswordEyeComponent } from '../src/app/core/ui/password-eye.component';
import { QuestionsService } from '../src/app/core/ui/questions.service';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { SearchFieldComponent } from '../src/app/core/ui/search-field.component';
import { SsExpandableComponent } from '../src/app/core/ui/ss-expandable.component';
import { ToastsService } from '../src/app/core/ui/toasts.service';

/** All elements of the theme on one screen. */
@Component({
  imports: [
    IonIcon,
    IonSegment,
    IonSegmentButton,
    PasswordEyeComponent,
    ReactiveFormsModule,
    ScreenComponent,
    SearchFieldComponent,
    SsExpandableComponent,
    TitleCasePipe,
  ],
  templateUrl: './theme.page.html',
})
export class ThemeWorkbenchPage {
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  private readonly questions = inject(QuestionsService);
  private readonly toasts = inject(ToastsService);

  /**
   * Two of the entries have no `next` and only one has a `fault`, so code that reads them has to
   * cope with either being absent.
   */
  protected readonly permits = [
    { status: 'APPROVED', next: 'Pending ES Acceptance' },
    { status: 'CREATED', next: 'Review And Submit', fault: 'Gas reading out of safe range!' },
    { status: 'SUBMITTED' },
    { status: 'REJECTED', next: 'Acknowledge Rejection' },
    { status: 'CLOSED' },
  ];
  /**
   * `role` has no validator, so the group's validity hangs on `name` alone: it is invalid until
   * something is entered there.
   */
  protected readonly form = new FormGroup({
    role: new FormControl('ES'),
    name: new FormControl('', Validators.required),
  });
  protected readonly expanded = signal(true);
  /**
   * The arrow functions keep `this`, so the entries can be called from anywhere, and each call
   * shows its message anew.
   */
  protected readonly messages = [
    { name: 'Failure', show: () => this.toasts.error('Username does not exist') },
    { name: 'Success', show: () => this.toasts.success() },
    { name: 'Warning', show: () => this.toasts.warning('Please fill in all fields') },
    { name: 'Information', show: () => this.toasts.information('Permit was copied') },
    { name: 'Question', show: () => this.questions.confirmationAlert('Clear the selection?') },
    {
      name: 'Picture',
      show: () => this.dialogs.popupImage('assets/avatar.png', 'Face', ['Retake', 'Remove']),
    },
    { name: 'Overlay', show: () => this.overlays.during(() => new Promise((end) => setTimeout(end, 2000))) },
  ];

  /**
   * An empty required field is invalid at once, but error styles usually wait until it has been
   * touched. Marking it here makes the error state visible without any input.
   */
  constructor() {
    this.form.controls.name.markAsTouched();
  }
}
