/**
 * The process has one thread for everybody. In each round of its loop every business, and every place of strangers, gets one
 * request in: whoever sends hundreds at once only keeps himself waiting.
 */
export class Doorway {
  private readonly lines = new Map<string, (() => void)[]>();

  enter(name: string): Promise<void> {
    return new Promise((go) => {
      if (this.lines.size === 0) setImmediate(() => this.letIn());
      const line = this.lines.get(name);
      if (line) line.push(go);
      else this.lines.set(name, [go]);
    });
  }

  private letIn(): void {
    for (const [name, line] of this.lines) {
      line.shift()?.();
      if (line.length === 0) this.lines.delete(name);
    }
    if (this.lines.size > 0) setImmediate(() => this.letIn());
  }
}
