// Where a smooth function of several variables is least, near a place to begin at.
#pragma once

// The variables are p[1] to p[n], and so for the functions that are called; df fills the gradient. `ftol` is
// relative. 0: found; -1: not even after many steps; -2: `interrupt`, which may be null, wants an end.
// In any case `p` is the last place that it came to, and `fret` about what the function has there.
int mvfmin(double* p, int n, double ftol, int* iterations, double* fret, double (*f)(void* data, double* x),
           void* fData, void (*df)(void* data, double* x, double* gradient), void* dfData,
           int (*interrupt)());
