// Between the coordinates of the world, of the user's system, and of its plane ("local"), in which flat
// entities keep their points. In and out are three doubles and may be the same.
#pragma once

void cvltw(const double* in, double* out);
void cvwtl(const double* in, double* out);
void cvltu(const double* in, double* out);
void cvutl(const double* in, double* out);
void cvutw(const double* in, double* out);
void cvwtu(const double* in, double* out);

// Directions.
void cvltwv(const double* in, double* out);
void cvwtlv(const double* in, double* out);
void cvltuv(const double* in, double* out);
void cvutlv(const double* in, double* out);
void cvutwv(const double* in, double* out);
void cvwtuv(const double* in, double* out);
