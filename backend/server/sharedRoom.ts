/** Room that everybody shares and nobody may fill alone. */
export class SharedRoom {
  private readonly taken = new Map<string, number>();
  private takenByAll = 0;

  constructor(
    private readonly forAll: number,
    private readonly forSender: number,
  ) {}

  /** Answers what to call when the room is free again, or null where there isn't enough now. */
  enter(sender: string, size: number): (() => void) | null {
    const isFull = this.takenByAll + size > this.forAll || this.of(sender) + size > this.forSender;
    if (isFull) return null;
    this.add(sender, size);
    return () => this.add(sender, -size);
  }

  private add(sender: string, size: number): void {
    this.takenByAll += size;
    const taken = this.of(sender) + size;
    if (taken > 0) this.taken.set(sender, taken);
    else this.taken.delete(sender);
  }

  private of(sender: string): number {
    return this.taken.get(sender) ?? 0;
  }
}
