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

@Injectable({ providedIn: 'root' })
export class TrafficSignsService {
  private readonly api = inject(ApiHttpService);

  getSigns(): Promise<TrafficControlSign[]> {
    return this.api.get('traffic-control-sign');
  }

  async getSign(signId: string): Promise<TrafficControlSign | undefined> {
    const [sign] = await this.api.get<TrafficControlSign[]>(`traffic-control-sign/${signId}`);
    return sign;
  }
}
