#include "database/coordinates.h"

#include <algorithm>

// As long as drawings have the world's system alone, all are the same.
#define ZR_SAME(name)                                                                                        \
    void name(const double* in, double* out)                                                                 \
    {                                                                                                        \
        if (in != out)                                                                                       \
            std::copy_n(in, 3, out);                                                                         \
    }
ZR_SAME(cvltw)
ZR_SAME(cvwtl)
ZR_SAME(cvltu)
ZR_SAME(cvutl)
ZR_SAME(cvutw)
ZR_SAME(cvwtu)
ZR_SAME(cvltwv)
ZR_SAME(cvwtlv)
ZR_SAME(cvltuv)
ZR_SAME(cvutlv)
ZR_SAME(cvutwv)
ZR_SAME(cvwtuv)
#undef ZR_SAME
