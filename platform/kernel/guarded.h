// The kernel throws, runs out of memory and prints to the terminal: nothing of it gets beyond this.
#pragma once

#include <exception>
#include <Standard_Failure.hxx>

#include "kernel/form_exchange.h"

namespace zr::kernel
{

template <class Work> auto guarded(const Work& work, decltype(work()) otherwise)
{
    try {
        return work();
    } catch (const Standard_Failure&) {
    } catch (const std::exception&) { // also of the containers: shapes of damaged files lack parts
    }
    return otherwise;
}

template <class Work> ShapeResult guardedShape(const Work& work)
{
    return guarded([&]() -> ShapeResult { return work(); }, {Zorv::eNoSuchShape, nullptr});
}

} // namespace zr::kernel
