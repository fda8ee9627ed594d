import { Building2, Check, User } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { IconComponent } from "#app/widgets/icon";
import type { Customer } from "#core/db/records/customer";
import styles from "./CustomerPickerRow.module.css";
import { customerDetails, isCompany } from "./customerPickerRules";

interface CustomerPickerRowProps {
  customer: Customer;
  isSelected: boolean;
  onSelect: () => void;
}

export const CustomerPickerRow = ({ customer, isSelected, onSelect }: CustomerPickerRowProps) => (
  <ChoiceRow
    icon={isCompany(customer) ? Building2 : User}
    title={customer.name}
    details={customerDetails(customer)}
    isSelected={isSelected}
    onSelect={onSelect}
  />
);

interface ChoiceRowProps {
  icon: IconComponent;
  title: string;
  details: string;
  isSelected: boolean;
  onSelect: () => void;
}

export function ChoiceRow({ icon: Icon, title, details, isSelected, onSelect }: ChoiceRowProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      className={classNames(styles.row, isSelected && styles.selected)}
      onClick={onSelect}
    >
      <span className={styles.icon}>
        <Icon size={20} />
      </span>
      <span className={styles.text}>
        <strong>{title}</strong>
        <span className={styles.details}>{details}</span>
      </span>
      {isSelected && <Check size={20} className={styles.check} />}
    </button>
  );
}
