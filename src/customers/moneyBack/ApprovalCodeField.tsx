import type { CashierApprovalFlow } from "#access/approvals/flow/useCashierApprovalFlow";
import { TextField } from "#app/widgets/TextField";

/** The 4 digits of an administrator, where this person needs them. */
export const ApprovalCodeField = ({ flow }: { flow: CashierApprovalFlow }) =>
  flow.mode === "CODE" && (
    <TextField
      label="Código del administrador"
      type="password"
      inputMode="numeric"
      autoComplete="one-time-code"
      placeholder="4 dígitos"
      value={flow.code}
      onChange={(text) => flow.setCode(text.replace(/\D/g, "").slice(0, 4))}
    />
  );
