// Transforms with flags that tell what they leave alone, and the stack of model transforms that
// drawing works with.
#pragma once

#include "geometry/classic_vectors.h"
#include "geometry/matrices.h"

namespace TransformFlag
{
inline constexpr unsigned Elements =
    0xFFF; // one bit an element (row * 4 + column) that is not the identity's
inline constexpr unsigned Moves = 0x888;
inline constexpr unsigned Turns = 0x777; // lengths and directions may change
inline constexpr unsigned MixesZ = 0x344;
inline constexpr unsigned NotIdentity = 0x2000; // the 3 x 3 part
inline constexpr unsigned Measured = 0x4000;    // determinant and scale are up to date
inline constexpr unsigned Distorts = 0x8000;    // not uniformly scaled or not perpendicular
} // namespace TransformFlag

struct flagmat {
    double m[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    unsigned short flags = 0;
};

struct transform : flagmat {
    flagmat inverse;
    double scale = 0;
    double det = 1;
    int state = 0; // bit 0: the inverse is current
};

inline constexpr flagmat idmat{};

flagmat toFlagmat(const ZrGeMatrix3d& m);
ZrGeMatrix3d toMatrix(const flagmat& m);

void vecxmat(Out3 out, In3 in, const flagmat& m, int usage); // 0: direction, 1: point
void matxmat(flagmat& out, const flagmat& first, const flagmat& second);
bool invmat(flagmat& out, const flagmat& in); // false and unchanged when singular
void unimat(flagmat& out);
void setflags(flagmat& m);
void setFlagsNonOrtho(flagmat& m);
void extras(transform& t); // determinant, scale (negative when mirrored)
void extras(flagmat& m, double& scale);

// Object coordinates of a normal of any length.
void atwt(flagmat& out, In3 normal); // plane to world
void wtat(flagmat& out, In3 normal); // world to plane

void makerot(double (&rot)[3][3], In3 axis, double sine, double cosine); // row i: image of unit axis i
void makecs(flagmat& out, In3 origin, const double (*axes)[3]);          // X and Y; Z is their product
void mfv(flagmat& out, In3 x, In3 y, In3 z, In3 origin);                 // frame to world
// Scaled, slanted by an angle from the Y axis, turned as makerot says, then moved.
void defmat(flagmat& out, In3 origin, In3 scale, const double (&rot)[3][3], double oblique);
void mfvf(transform& out, In3 x, In3 y, In3 z, In3 origin); // the same, measured

// The model transform of what this thread draws.
[[gnu::tls_model("initial-exec")]] extern constinit thread_local transform mp;

void mp_push(const flagmat& f); // f first, then what stood there
void mp_set(const flagmat& f);  // f alone
void mp_new(In3 base, In3 position, const double* scale, In3 x, In3 y);
void mp_trans(In3 v); // in output coordinates
bool mp_pop();
void mp_switch(int back);      // 0 sets the stack aside, 1 brings it back
void cvwtm(In3 in, Out3 out);  // point, back through the top
void cvwtmv(In3 in, Out3 out); // vector

// Pushes a model transform for as long as it lives.
class ModelTransform
{
public:
    explicit ModelTransform(const flagmat& f) { mp_push(f); }
    ~ModelTransform() { mp_pop(); }
    ModelTransform(const ModelTransform&) = delete;
    ModelTransform& operator=(const ModelTransform&) = delete;
};

// Second results of crossings, and what a document keeps for these functions.
struct ClassicGeometryValues {
    double x2 = 0, y2 = 0;
    double pointToleranceSquared = 1e-20;
};

extern double ix, iy; // first crossing found
extern ClassicGeometryValues* classicGeometryValues;
