/** For tests that compare how long things take: a busy machine slows down one try, a fault all of them. */
export const measured = { retry: 2 };
