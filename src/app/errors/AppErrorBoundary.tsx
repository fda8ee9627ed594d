import { Component, type ErrorInfo, type ReactNode } from "react";
import { errorReporter } from "./errorReporter";
import { IncidentPage } from "./IncidentPage";

interface AppErrorBoundaryProps {
  children: ReactNode;
}

interface AppErrorBoundaryState {
  readonly failure: { readonly error: unknown } | null;
}

/** Shows the incident page in place of the whole application when any part of it fails while drawing. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps, AppErrorBoundaryState> {
  override state: AppErrorBoundaryState = { failure: null };

  static getDerivedStateFromError(error: unknown): AppErrorBoundaryState {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    void errorReporter.captureException(error, {
      screen: "ErrorBoundary Principal",
      extra: { componentStack },
    });
  }

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? <IncidentPage error={failure.error} /> : this.props.children;
  }
}
