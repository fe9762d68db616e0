/*
 * Shows photo slots in their variants: single and multiple, optional, graded, locked, and fed from
 * files instead of the camera. Each slot is bound both ways to a draft, so a photo that is taken
 * or removed goes straight back into that draft. Some drafts start with made-up recognition
 * results to show graded photos without a camera. The footer reads what is missing from the photos
 * service and blocks Submit until nothing is.
 */
import { Component, Injectable, inject } from '@angular/core';
import { formDraft } from '../src/app/core/ui/form-draft';
import { MissingComponent } from '../src/app/core/ui/missing.component';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { type UploadResult, photoOf } from '../src/app/photos/photo';
import { PhotoSlotComponent } from '../src/app/photos/photo-slot.component';
import { type PhotoOptions, PhotosService } from '../src/app/photos/photos.service';

/**
 * Encoding is needed because the colours contain `#`, which would otherwise start the URL's
 * fragment and cut the drawing short. It also leaves the fragment free for `graded`.
 */
const DRAWING = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#f0935d" d="M0 0h4v3H0z"/><path fill="#b05a66" d="M0 3 4 0v3z"/></svg>')}`;

/**
 * Builds one photo with one finding per grade. The fragment keeps the URLs of different findings
 * apart without changing the picture: 'fire_extinguisher' with 'Almost' and 'Unrecognised' ends in
 * `#fire_extinguisher-Almost,Unrecognised`, as an array in a template string is joined by commas.
 */
function graded(object: string, ...grades: string[]): UploadResult {
  const found = grades.map((label_confidence) => ({ object, label_confidence }));
  return photoOf(`${DRAWING}#${object}-${grades}`, found)!;
}

/** Photos have to be in a draft: only there are they uploaded, and replaced with their URLs. */
const draft = <T>(form: string, initial: T) =>
  formDraft<T>({ form, recordId: 'workbench', fromRecord: () => initial });

/** Takes documents from the phone's files instead of the camera. */
@Injectable()
class DocumentsService extends PhotosService {
  /**
   * The two overrides come after the spread so that they win over whatever the slot asked for; the
   * rest of the wish passes through unchanged.
   */
  override take(wish: PhotoOptions): Promise<UploadResult> {
    return super.take({ ...wish, filedAs: 'document', from: 'files' });
  }
}

/**
 * Exists as a component of its own because the provider applies to its whole subtree. Placed on
 * the page, `DocumentsService` would serve every slot there.
 */
@Component({
  selector: 'workbench-documents',
  imports: [PhotoSlotComponent],
  providers: [{ provide: PhotosService, useClass: DocumentsService }],
  template: `<app-photo-slot label="Documents" optional [(photos)]="documents" />`,
})
class DocumentsComponent {
  /**
   * Starts with a file that is not an image, so the slot has a document to show from the
   * beginning.
   */
  protected readonly documents = draft<UploadResult[]>('documents', [{ url: 'plan.pdf' }]);
}

@Component({
  imports: [DocumentsComponent, MissingComponent, PhotoSlotComponent, ScreenComponent],
  template: `
    <app-screen heading="Photos">
      <section class="card">
        <app-photo-slot label="Team Photo" [(photo)]="team" />
        <app-photo-slot
          label="Fire Extinguisher"
          objects="fire_extinguisher"
          graded="first"
          objectName="Fire Extinguisher"
          [(photo)]="extinguisher"
        />
        <app-photo-slot label="Ladder" size="evidence" filedAs="evidence" [(photo)]="ladder" />
        <app-photo-slot
          label="Safety Helmet"
          size="evidence"
          filedAs="evidence"
          objects="safety_helmet"
          [(photo)]="helmet"
        />
        <app-photo-slot label="Closing photo" [(photo)]="closing">
          <label class="tick"><input type="checkbox" /> Everybody has left and the site is clean.</label>
        </app-photo-slot>
      </section>
      <section class="card">
        <app-photo-slot
          label="Traffic Control"
          objects="traffic_cone"
          graded="best"
          [(photos)]="cones"
          [most]="3"
        />
        <app-photo-slot label="Add more photo" optional [(photos)]="more" [most]="3" />
        <app-photo-slot label="Protection" objects="safety_boot,safety_helmet" [(photos)]="full" [most]="3">
          <p class="title">Personal Protective Equipment (AE)</p>
          <p class="note">
            Boot Wellington, Full Body Harness, Safety Shoes, Reflective Vest & Safety Helmet
          </p>
        </app-photo-slot>
        <workbench-documents />
        <fieldset disabled>
          <app-photo-slot label="Locked" [(photo)]="closing" />
        </fieldset>
      </section>
      <div footer class="footer">
        <app-missing [issue]="photos.missing()" />
        <button class="primary" [disabled]="!!photos.missing()">Submit</button>
      </div>
    </app-screen>
  `,
})
export class PhotosWorkbenchPage {
  /**
   * The instance from outside this page, not the `DocumentsService` that the documents component
   * provides for itself.
   */
  protected readonly photos = inject(PhotosService);

  /**
   * All drafts here share one record id, so the form name is what tells them apart and has to be
   * unique.
   */
  protected readonly team = draft<UploadResult | undefined>('team', undefined);
  /**
   * A single photo with two findings, shown in a slot with `graded="first"`.
   */
  protected readonly extinguisher = draft<UploadResult | undefined>(
    'extinguisher',
    graded('fire_extinguisher', 'Almost', 'Unrecognised'),
  );
  protected readonly ladder = draft<UploadResult | undefined>('ladder', undefined);
  protected readonly helmet = draft<UploadResult | undefined>('helmet', undefined);
  /**
   * Bound to two slots, the closing photo and the locked one in the disabled fieldset. A photo
   * taken in the first therefore appears in the second as well.
   */
  protected readonly closing = draft<UploadResult | undefined>('closing', undefined);
  /**
   * Unlike the extinguisher, this makes two photos with one finding each, which leaves room for
   * one more under the slot's limit of 3.
   */
  protected readonly cones = draft(
    'cones',
    ['Unrecognised', 'Probably'].map((grade) => graded('traffic_cone', grade)),
  );
  protected readonly more = draft<UploadResult[]>('more', []);
  /**
   * Holds three photos from the start, which is exactly the slot's `most`, so it shows a slot that
   * is already full.
   */
  protected readonly full = draft('full', [
    graded('safety_boot', 'Almost'),
    graded('safety_helmet', 'Unrecognised'),
    graded('safety_helmet', 'Probably'),
  ]);
}
