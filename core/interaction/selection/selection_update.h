// Applies an edit that the user has accepted to every object of a selection: the one place where moving,
// turning, scaling, mirroring and copying change the drawing.
#pragma once

#include <functional>

#include "base/Notice.h"
#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class SSet;
class ZrDbEntity;
struct ent_id;

// Changes one object, open for writing, in place of the transformation. In copies `original` is not it.
class ZrSSUpdCallback
{
public:
    static constexpr int Done = -6; // any other answer: the transformation follows

    virtual ~ZrSSUpdCallback() = default;
    virtual int docallback(ZrDbObjectId original, ZrDbEntity* entity) const = 0;
};

template <class T> class ZrSSUpdCallbackT : public ZrSSUpdCallback
{
public:
    ZrSSUpdCallbackT(T* object, int (T::*member)(ZrDbObjectId, ZrDbEntity*))
        : m_object(object), m_member(member)
    {
    }
    int docallback(ZrDbObjectId original, ZrDbEntity* entity) const override
    {
        return (m_object->*m_member)(original, entity);
    }

private:
    T* m_object;
    int (T::*m_member)(ZrDbObjectId, ZrDbEntity*);
};

namespace UpdateFlag
{
inline constexpr int Copies = 0x1;        // new objects like them change; their order over each other stays
inline constexpr int KeepsScale = 0x8;    // of viewports that get another size
inline constexpr int WholeObjects = 0x80; // also where only parts are selected
} // namespace UpdateFlag

// Hears of every edit that sset_upd applies.
class ZrSSUpdReactor
{
public:
    virtual ~ZrSSUpdReactor() = default;
    virtual void beginUpdate() {}
    virtual void entityUpdate(const ZrDbEntity* /*changed*/) {}
    virtual void endUpdate() {}
};

class ZrSSUpdReactorManager
{
public:
    static void addReactor(ZrSSUpdReactor* reactor);
    static void removeReactor(ZrSSUpdReactor* reactor);
};

// Gets the copies that an edit has made; none when it changed the objects themselves. Null: nobody.
using ArrayResultCallback = void (*)(ZrDbObjectIdArray* copies);
void SetArrayResultCallback(ArrayResultCallback callback);

// Edges, faces and holes that are selected are neither copied nor mirrored by themselves, nor do they go
// elsewhere. Once a command.
void tellThatWholesAreTaken(const SSet& objects);

// What can't be changed or copied stays as it is. How many were.
int sset_upd(const SSet& objects, const ZrGeMatrix3d& matrix, int flags,
             const ZrSSUpdCallback* callback = nullptr);

void tellImpossibleShape(Zorv::ErrorStatus status); // of an object, which stays as it is; else nothing

// Takes the object through the matrix, or only its selected parts: their ends go, the rest follows.
Zorv::ErrorStatus transformEntry(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix);
