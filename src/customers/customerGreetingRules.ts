/** How every message to a customer begins. */
export function customerGreeting(customerName: string, businessName: string): string {
  const firstName = customerName.trim().split(/\s+/)[0] || "cliente";
  return `Hola ${firstName}, te saluda ${businessName.trim() || "tu tienda"}.`;
}
