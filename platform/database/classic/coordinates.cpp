/*
 * Converts points and directions between local, world and user coordinates. estcs1 derives six
 * matrices from the space that csps points to, and the conversion functions only apply them, so a
 * change of csps or of its plane has no effect on them until estcs1 runs again. The local system
 * depends on the direction of the plane's Z axis. zrdbUcsMatrix can also build a matrix from the
 * variables of a database, without touching the shared ones.
 */
#include "database/coordinates.h"

#include "database/ZrDbDatabase.h"
#include "geometry/matrices.h"

ZrDbSpaceState msps, psps;
ZrDbSpaceState* csps = &msps;

namespace
{

// Every pointer move converts several times, so all six ways are kept ready.
struct Ways {
    ZrGeMatrix3d localToWorld, worldToLocal, localToUser, userToLocal, userToWorld, worldToUser;
} ways;

void convert(const ZrGeMatrix3d& way, const double* in, double* out)
{
    // All three numbers are read before the first is written, so in and out may be the same array.
    const ZrGePoint3d point = way * ZrGePoint3d(in[0], in[1], in[2]);
    out[0] = point.x, out[1] = point.y, out[2] = point.z;
}

void convertDirection(const ZrGeMatrix3d& way, const double* in, double* out)
{
    // Goes through the matrix as a vector, not as a point, which is all that sets this apart from
    // convert.
    const ZrGeVector3d direction = way * ZrGeVector3d(in[0], in[1], in[2]);
    out[0] = direction.x, out[1] = direction.y, out[2] = direction.z;
}

} // namespace

void estcs1()
{
    ways.userToWorld = csps->toWorld();
    ways.worldToUser = ways.userToWorld.inverse();
    // Takes the Z axis alone, so moving the user origin or turning X within the plane leaves the
    // local system as it is.
    ways.localToWorld = ZrGeMatrix3d::planeToWorld(csps->zAxis());
    ways.worldToLocal = ways.localToWorld.inverse();
    // The rightmost matrix acts first: local to world, then world to user. Both factors must be up
    // to date by now.
    ways.localToUser = ways.worldToUser * ways.localToWorld;
    ways.userToLocal = ways.worldToLocal * ways.userToWorld;
}

void cvltw(const double* in, double* out)
{
    convert(ways.localToWorld, in, out);
}
void cvwtl(const double* in, double* out)
{
    convert(ways.worldToLocal, in, out);
}
void cvltu(const double* in, double* out)
{
    convert(ways.localToUser, in, out);
}
void cvutl(const double* in, double* out)
{
    convert(ways.userToLocal, in, out);
}
void cvutw(const double* in, double* out)
{
    convert(ways.userToWorld, in, out);
}
void cvwtu(const double* in, double* out)
{
    convert(ways.worldToUser, in, out);
}
void cvltwv(const double* in, double* out)
{
    convertDirection(ways.localToWorld, in, out);
}
void cvwtlv(const double* in, double* out)
{
    convertDirection(ways.worldToLocal, in, out);
}
void cvltuv(const double* in, double* out)
{
    convertDirection(ways.localToUser, in, out);
}
void cvutlv(const double* in, double* out)
{
    convertDirection(ways.userToLocal, in, out);
}
void cvutwv(const double* in, double* out)
{
    convertDirection(ways.userToWorld, in, out);
}
void cvwtuv(const double* in, double* out)
{
    convertDirection(ways.worldToUser, in, out);
}

void zrdbUcs2Wcs(ZrGePoint3d& point)
{
    point.transformBy(ways.userToWorld);
}
void zrdbWcs2Ucs(ZrGePoint3d& point)
{
    point.transformBy(ways.worldToUser);
}
void zrdbUcs2Wcs(ZrGeVector3d& direction)
{
    direction.transformBy(ways.userToWorld);
}
void zrdbWcs2Ucs(ZrGeVector3d& direction)
{
    direction.transformBy(ways.worldToUser);
}

bool zrdbUcsMatrix(ZrGeMatrix3d& toWorld, const ZrDbDatabase* database)
{
    // Without a database the answer is the matrix that estcs1 stored last.
    if (!database) {
        toWorld = ways.userToWorld;
        return true;
    }
    const bool model = database->tilemode();
    ZrDbUcsPlane plane;
    const bool good =
        plane.setUcs(model ? database->ucsorg() : database->pucsorg(),
                     (model ? database->ucsxdir() : database->pucsxdir()).asVector(),
                     (model ? database->ucsydir() : database->pucsydir()).asVector()) == Zorv::eOk;
    // Written on failure too, from the plane as it was constructed, so the caller has to look at
    // the result.
    toWorld = plane.toWorld();
    return good;
}
