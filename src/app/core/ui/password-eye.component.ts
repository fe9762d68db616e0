import { Component, ElementRef, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

const AS_TYPED = { autocapitalize: 'none', autocorrect: 'off', spellcheck: 'false' };

/** Adds a button to the password field inside it that shows or hides the password. */
@Component({
  selector: 'password-eye',
  imports: [IonIcon],
  template: `
    <ng-content />
    <button
      type="button"
      class="icon"
      [attr.aria-label]="showPassword() ? 'Hide password' : 'Show password'"
      (click)="toggleShow()"
    >
      <ion-icon [name]="showPassword() ? 'eye-outline' : 'eye-off-outline'" />
    </button>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }
    button {
      position: absolute;
      inset: auto 1px 1px auto;
    }
  `,
})
export class PasswordEyeComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly showPassword = signal(false);

  protected toggleShow(): void {
    this.showPassword.update((shown) => !shown);
    const field = this.host.querySelector('input')!;
    // A phone's keyboard changes what is typed into a text field, such as its first letter.
    for (const [name, value] of Object.entries(AS_TYPED)) field.setAttribute(name, value);
    field.type = this.showPassword() ? 'text' : 'password';
  }
}
