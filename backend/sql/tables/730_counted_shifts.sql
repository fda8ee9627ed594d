-- Tills work out what a shift took from its sales and movements. So nobody has to hear any more what a void took out of
-- its totals, nor to send the totals of before.
alter type private.push_answer drop attribute overtaken;
alter type private.pushed_row drop attribute version;
