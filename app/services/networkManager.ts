import { Injectable, inject } from '@angular/core';
import type { EntityManager, EntityQuery, QueryResult, SaveResult } from 'breeze-client';
import { type HttpRequest, type HttpResponse, send } from '../../kit/http/http.ts';
import { Security } from './security.ts';

/** The only road to the server. */
@Injectable({ providedIn: 'root' })
export class NetworkManager {
  private readonly security = inject(Security);

  http<T = unknown>(request: HttpRequest): Promise<HttpResponse<T>> {
    return send<T>({ ...request, headers: { ...request.headers, ...this.security.getSecurityHeaders() } });
  }

  executeQuery(query: EntityQuery, manager: EntityManager): Promise<QueryResult> {
    return manager.executeQuery(query);
  }

  saveChanges(manager: EntityManager): Promise<SaveResult> {
    return manager.saveChanges();
  }
}
