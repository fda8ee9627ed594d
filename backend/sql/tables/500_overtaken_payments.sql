-- One till corrects how a sale was paid, another one voids it without knowing. The void stands, whichever came
-- first, but the shift's totals lost the old payment with it and keep the corrected one. Whoever voided puts
-- that right: he hears what he had taken the sale for ("before") and what had become of it ("made").
alter type private.push_answer add attribute overtaken jsonb;
