// Opening objects by id, and pointers that close them again.
#pragma once

#include "database/ZrDbObject.h"

// Answers the object, open, or null and why not:
//   eNullId, eErased, eGone         there is none, or none that may be seen
//   eNotThatClass                   it is something else
//   eOpenForRead, eOpenForWrite     others have it open: for writing nobody may, for reading no writer
//   eNotifying, eTooManyReaders     it can't be opened just now
//   eOnLockedLayer                  its layer forbids changes
Zorv::ErrorStatus zrdbOpenObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode,
                                 bool openErased = false);
Zorv::ErrorStatus zrdbOpenObject(ZrDbObject*& object, ZrDbObjectId id, ZrDb::OpenMode mode, bool openErased,
                                 const ZrRxClass* aClass);
template <class T>
Zorv::ErrorStatus zrdbOpenObject(T*& object, ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForRead,
                                 bool openErased = false)
{
    ZrDbObject* found = nullptr;
    const Zorv::ErrorStatus status = zrdbOpenObject(found, id, mode, openErased, T::desc());
    object = static_cast<T*>(found);
    return status;
}

// For writing, although the layer is locked.
Zorv::ErrorStatus zrdbOpenObjectOnLockedLayerForWrite(ZrDbObject*& object, ZrDbObjectId id,
                                                      bool openErased = false);
template <class T>
Zorv::ErrorStatus zrdbForceOpenObjectOnLockedLayer(T*& object, ZrDbObjectId id, bool openErased = false)
{
    ZrDbObject* found = nullptr;
    Zorv::ErrorStatus status = zrdbOpenObjectOnLockedLayerForWrite(found, id, openErased);
    object = T::cast(found);
    if (found && !object) {
        found->close();
        status = Zorv::eNotThatClass;
    }
    return status;
}

// Opens in the constructor, closes in the destructor.
template <class T> class ZrDbObjectPointer
{
public:
    ZrDbObjectPointer() = default;
    explicit ZrDbObjectPointer(ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForRead, bool openErased = false)
    {
        open(id, mode, openErased);
    }
    ~ZrDbObjectPointer() { close(); }
    ZrDbObjectPointer(ZrDbObjectPointer&& other) noexcept
        : m_object(other.release()), m_status(other.m_status)
    {
    }
    ZrDbObjectPointer& operator=(ZrDbObjectPointer&& other) noexcept
    {
        close();
        m_status = other.m_status;
        m_object = other.release();
        return *this;
    }

    Zorv::ErrorStatus open(ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForRead, bool openErased = false)
    {
        close();
        return m_status = zrdbOpenObject(m_object, id, mode, openErased);
    }
    Zorv::ErrorStatus close()
    {
        T* const object = release();
        return object ? object->close() : Zorv::eOk;
    }
    T* release() // stays open
    {
        T* const object = m_object;
        m_object = nullptr;
        return object;
    }

    Zorv::ErrorStatus openStatus() const { return m_status; }
    T* object() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    operator T*() const { return m_object; }

private:
    T* m_object = nullptr;
    Zorv::ErrorStatus m_status = Zorv::eNullObject;
};
