import { normalizeMobile } from "#core/mobileRules";
import { chatLinkAddress } from "#documents/receiptSettings";

/** Opens a conversation with the message ready to send; null without a valid mobile number. */
export function customerChatLink(phone: string | undefined, text: string): string | null {
  const mobile = normalizeMobile(phone ?? "");
  return mobile && `${chatLinkAddress}51${mobile}?text=${encodeURIComponent(text)}`;
}
