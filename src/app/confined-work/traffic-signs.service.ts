import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';

/** An arrangement of signs that keeps the traffic away from the work. */
export interface TrafficControlSign {
  _id: string;
  name: string;
  /** A picture of the arrangement. */
  image_url: string;
  remark: string;
}

const ID = /^[\da-f]{24}$/;

/**
 * What is shown for a sign that the server doesn't know: the name that the stand-by person has entered offline, or a message in
 * place of an id.
 */
export function unknownSign(sign: string): Partial<TrafficControlSign> {
  return { name: ID.test(sign) ? 'This traffic sign could not be found' : sign };
}

@Injectable({ providedIn: 'root' })
export class RajahService {
  private readonly api = inject(ApiHttpService);

  async getRajah(): Promise<TrafficControlSign[]> {
    return (await this.api.get<TrafficControlSign[] | null>('traffic-control-sign')) ?? [];
  }

  async getRajahById(signId: string): Promise<TrafficControlSign | undefined> {
    const address = `traffic-control-sign/${encodeURIComponent(signId)}`;
    const [sign] = await this.api.get<TrafficControlSign[]>(address);
    return sign;
  }
}
