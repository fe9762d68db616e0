/*
 * Signs a user in to the module that the route provides. The path is password, then face check,
 * then entering the session, then the first screen of the role or the one the user came from. An
 * error on the way to the session is reworded first; if its code says that the password expired or
 * was never set, a dialog offers a new one. Role and login ID are also kept in the address, from
 * which the form is filled when the page is created.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { Failure, UserError } from '../core/api/failure';
import { deviceFacts } from '../core/device/device-facts';
import { AuthService } from '../core/session/auth.service';
import { LoginErrorCode, type SignInRecord, personInRole } from '../core/session/sign-in-record';
import { SETTINGS } from '../core/settings';
import { action } from '../core/ui/action';
import { keepInAddress } from '../core/ui/address';
import { CreditsComponent } from '../core/ui/credits.component';
import { DialogsService } from '../core/ui/dialogs.service';
import { issueAt } from '../core/ui/form-issue';
import { LoginIdDirective } from '../core/ui/login-id.directive';
import { MissingComponent } from '../core/ui/missing.component';
import { PasswordEyeComponent } from '../core/ui/password-eye.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { ROLE_TITLES } from '../people/role-titles';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { ExpiredPasswordComponent } from './expired-password.component';
import { ResetPasswordComponent } from './reset-password.component';
import type { SignInModule } from './sign-in-modules';

const CONTRACTORS_USER = 6;

/** The fields of the form, with their labels. */
const FIELDS = [
  ['role', 'Role'],
  ['userName', 'Login ID'],
  ['password', 'Password'],
] as const;

/** The sign-in of every online module. The route provides the module. */
@Component({
  selector: 'app-sign-in',
  imports: [
    CreditsComponent,
    FormField,
    LoginIdDirective,
    MissingComponent,
    PasswordEyeComponent,
    ResetPasswordComponent,
    RouterLink,
    ScreenComponent,
  ],
  templateUrl: './sign-in.page.html',
  styles: `
    /* Always takes the same height, so that the buttons below don't move. */
    .missing-line {
      min-height: 32px;
    }
    footer {
      padding: 12px 16px calc(12px + var(--bottom));
    }
  `,
})
export class SignInPage {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly keepInAddress = keepInAddress();
  private readonly router = inject(Router);
  private readonly settings = inject(SETTINGS);
  readonly module = input.required<SignInModule>();
  /** After an expired session: the address to return to, and the user and role that may return there. */
  readonly then = input<string>();
  readonly whose = input<string>();
  protected readonly titles = ROLE_TITLES;

  /** The address keeps the role and login ID while the camera is open, because the phone may unload the page. */
  private readonly restored = inject(ActivatedRoute).snapshot.queryParams;
  /**
   * The names read here must match those that the sign-in writes to the address. The password
   * isn't written there, so it has to be typed again after a reload.
   */
  private readonly values = signal({
    role: this.restored['role'] ?? '',
    userName: this.restored['username'] ?? '',
    password: '',
  });
  protected readonly form = form(this.values, (fields) => {
    for (const [name] of FIELDS) required(fields[name]);
  });
  /**
   * Names only the first empty field, in the order of the list: with a role chosen and nothing
   * else, it is "Login ID".
   */
  protected readonly missing = computed(() => {
    const field = FIELDS.find(([name]) => !this.values()[name]);
    return field && issueAt(field[1]);
  });

  protected readonly login = action(
    async () => {
      // The handler always throws, so after this line there is a record whose password and face
      // check have both passed.
      const record = await this.signIn().catch((thrown) => this.explain(thrown));
      await this.auth.enter();
      // The record's role has to be one of the module's roles: without a match, this line throws.
      const { landing } = this.module().roles.find(({ code }) => code === record.login_role)!;
      // The earlier address is used only if the same person signs in with the same role. Anybody
      // else gets the landing of their own role, as does a sign-in without an address to return
      // to.
      const isBack = this.whose() === personInRole(record);
      await this.router.navigateByUrl((isBack && this.then()) || landing, { replaceUrl: true });
    },
    { failed: (thrown) => this.offerNewPassword(thrown) },
  );

  private async signIn(): Promise<SignInRecord> {
    const { role, userName, password } = this.values();
    const facts = await deviceFacts();
    const record = await this.auth.login({
      username: userName,
      password,
      login_role: role,
      mobile_brand: facts.model,
      os_version: facts.osVersion,
      meta: facts.manufacturer,
      permit_type: this.module().permitType,
    });
    // Has to finish before the camera opens, or a page that is unloaded meanwhile would come back
    // with an empty form.
    await this.keepInAddress({ role, username: userName });
    await this.checkFace(record);
    return record;
  }

  /** Checks the user's face. The photo signs everything that the user sends from now on. */
  private async checkFace({ user }: SignInRecord): Promise<void> {
    const { face } = this.module();
    if (face === 'highRisk') return this.faces.takePhotoForFaceRecognitionVerificationUsingBase64();
    // The conversion accepts the role as a number or as text, 6 or "6". A user with this role but
    // no contractor ID isn't asked for a photo under the "contractors" rule.
    const isContractors = Number(user.user_role) === CONTRACTORS_USER && !!user.contractor_id;
    if (face === 'everybody' || isContractors) {
      await this.faces.takePhotoAndVerify({ signIn: true });
    }
  }

  /** Replaces the error of a failed sign-in. Without a response, it only mentions the connection. */
  private explain(thrown: unknown): never {
    const { refused, worksOffline } = this.module();
    // A failure without an HTTP status means that no response came, so the module's own wording is
    // skipped.
    if (thrown instanceof Failure && !thrown.httpStatus) {
      const advice = worksOffline ? 'or use "Offline ZUVO" on the home screen' : 'then try again';
      throw new UserError(`No connection to the server. Check your network, ${advice}.`);
    }
    // A module without its own wording passes the error on unchanged, and with it the response
    // that is read when a new password is offered.
    throw refused?.(thrown) ?? thrown;
  }

  private offerNewPassword(thrown: unknown): void {
    // Anything but a failure with a response gives no matching code, so no dialog opens for a lost
    // connection.
    const code = thrown instanceof Failure && thrown.response?.data?.errorcode;
    if (code !== LoginErrorCode.passwordExpired && code !== LoginErrorCode.passwordNotSet) return;
    const loginInfo = this.values().userName;
    void this.dialogs.open(ExpiredPasswordComponent, { loginInfo }, 'small-dialog');
  }
}
