import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PhoneService } from '../device/phone.service';
import { FormDraftsService } from '../session/form-drafts.service';
import { address } from './address';
import { type Question, QuestionsService } from './questions.service';

/** A button that discards the user's changes, in place of "Home", and the question that it asks first. */
export interface DiscardButton {
  label: string;
  question: Question;
}

const DISCARD_QUESTION: Question = {
  header: 'Alert',
  message: 'Your changes will be discarded. Do you want to proceed?',
  confirm: 'OK',
};

/**
 * The frame of a module: its screens, and below them Home, further buttons as content, and Exit. `home` is the first screen
 * of the user's role, `signIn` is where Exit leads. The module signs the user out when `exited` emits.
 */
@Component({
  selector: 'app-tab-shell',
  imports: [IonIcon, RouterOutlet],
  template: `
    <div class="screens"><router-outlet /></div>
    @if (!phone.keyboardVisible()) {
      <nav class="tabs">
        <button [attr.aria-current]="isHome() ? 'page' : null" (click)="goHome()">
          <ion-icon [name]="discardButton() ? 'close-circle-outline' : 'home-outline'" />{{
            discardButton()?.label ?? 'Home'
          }}
        </button>
        <ng-content />
        <button (click)="exit()"><ion-icon name="exit-outline" />Exit</button>
      </nav>
    }
  `,
})
export class TabShellComponent {
  private readonly questions = inject(QuestionsService);
  private readonly router = inject(Router);
  private readonly formDrafts = inject(FormDraftsService);
  protected readonly phone = inject(PhoneService);
  readonly home = input.required<string>();
  readonly signIn = input.required<string>();
  readonly discardButton = input<DiscardButton>();
  /**
   * The question that Home asks first, or false for none. In both cases, drafts are kept: they open again with their record.
   * Without this input, Home discards the drafts of the open forms.
   */
  readonly homeQuestion = input<Question | false>();
  /** Exit doesn't ask for confirmation, because drafts are kept. */
  readonly exitsAtOnce = input(false, { transform: booleanAttribute });
  readonly exited = output();
  /** Home was tapped on the first screen itself. */
  readonly homeAgain = output();

  private readonly address = address();
  protected readonly isHome = computed(() => this.address().toString() === this.home());

  protected async goHome(): Promise<void> {
    if (this.isHome()) return this.homeAgain.emit();
    const own = this.homeQuestion();
    const question = own ?? this.discardButton()?.question ?? DISCARD_QUESTION;
    if (question && !(await this.questions.ask(question))) return;
    if (own === undefined) this.formDrafts.discardOpen();
    await this.router.navigateByUrl(this.home(), { replaceUrl: true });
  }

  protected async exit(): Promise<void> {
    const message = 'Are you sure you want to log out?';
    const isSure =
      this.exitsAtOnce() || (await this.questions.ask({ header: 'Alert', message, confirm: 'OK' }));
    if (!isSure) return;
    await this.questions.closeAll();
    this.exited.emit();
    await this.router.navigateByUrl(this.signIn(), { replaceUrl: true });
  }
}
