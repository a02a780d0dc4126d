// Drags objects along with the pointer while a command asks for input. The number that comes back is a drag
// status (ZrEdJig::DragStatus).
#pragma once

#include "base/forward.h"

// Asks for the next input. The callback may change the point: three doubles.
class ZrDragCallback
{
public:
    virtual ~ZrDragCallback() = default;
    virtual int docallback(double* point) const = 0;
};

// Brings one dragged object up to date, by its place in the drag set.
class ZrDragCallbackInt
{
public:
    virtual ~ZrDragCallbackInt() = default;
    virtual int docallback(long long index) const = 0;
};

class ZrDragCallbackVoid
{
public:
    virtual ~ZrDragCallbackVoid() = default;
    virtual void docallback() const = 0;
};

// Plain functions as callbacks.
class ZrDragCallbackC : public ZrDragCallback
{
public:
    explicit ZrDragCallbackC(int (*function)(double*)) : m_function(function) {}
    int docallback(double* point) const override { return m_function(point); }

private:
    int (*m_function)(double*);
};

class ZrDragCallbackIntC : public ZrDragCallbackInt
{
public:
    explicit ZrDragCallbackIntC(int (*function)(long long)) : m_function(function) {}
    int docallback(long long index) const override { return m_function(index); }

private:
    int (*m_function)(long long);
};

class ZrDragCallbackVoidC : public ZrDragCallbackVoid
{
public:
    explicit ZrDragCallbackVoidC(void (*function)()) : m_function(function) {}
    void docallback() const override { m_function(); }

private:
    void (*m_function)();
};

// Members of an object as callbacks.
template <class T> class ZrDragCallbackT : public ZrDragCallback
{
public:
    ZrDragCallbackT(T* object, int (T::*member)(double*)) : m_object(object), m_member(member) {}
    int docallback(double* point) const override { return (m_object->*m_member)(point); }

private:
    T* m_object;
    int (T::*m_member)(double*);
};

template <class T> class ZrDragCallbackIntT : public ZrDragCallbackInt
{
public:
    ZrDragCallbackIntT(T* object, int (T::*member)(long long)) : m_object(object), m_member(member) {}
    int docallback(long long index) const override { return (m_object->*m_member)(index); }

private:
    T* m_object;
    int (T::*m_member)(long long);
};

template <class T> class ZrDragCallbackVoidT : public ZrDragCallbackVoid
{
public:
    ZrDragCallbackVoidT(T* object, void (T::*member)()) : m_object(object), m_member(member) {}
    void docallback() const override { (m_object->*m_member)(); }

private:
    T* m_object;
    void (T::*m_member)();
};

namespace DragFlag
{
inline constexpr int OnlyMoves = 1;         // what is dragged keeps its shape
inline constexpr int AtOnce = 2;            // don't wait for a sample that asks for drag graphics
inline constexpr int DrawnByCallback = 4;   // not from the drag set
inline constexpr int Rubber = 8;            //
inline constexpr int Silent = 16;           // the dragged entities are not told
inline constexpr int OriginalsStay = 32;    // neither hidden nor shown in wireframe
inline constexpr int MovesPreviewIn3d = 64; // a 3D view moves what it has drawn once
} // namespace DragFlag

int dragger(int flags, const ZrDragCallback* sampler, SSet* set, int (*update)(long long), void (*draw)(),
            ZrEdDragStyle* style = nullptr);
int dragger(int flags, const ZrDragCallback* sampler, SSet* set, const ZrDragCallbackInt* update,
            const ZrDragCallbackVoid* draw, ZrRxObject* customData = nullptr, ZrEdDragStyle* style = nullptr,
            bool keepGraphics = false);

ZrDragger* curDragger();  // of the current display, or null
void dragoff(bool erase); // ends the drag of the current display
