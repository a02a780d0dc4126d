// The kernel throws, and runs out of memory: that is a refusal like any other.
#pragma once

#include <exception>

#include <Standard_Failure.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/guard/attempts.h"

namespace zr::kernel
{

// A result that can't be, with the reason that users are told.
class Refusal : public std::exception
{
public:
    explicit Refusal(Zorv::ErrorStatus status) : m_status(status) {}
    Zorv::ErrorStatus status() const { return m_status; }
    const char* what() const noexcept override { return "no such shape"; }

private:
    Zorv::ErrorStatus m_status;
};

template <class Work> auto guarded(const Work& work, decltype(work()) otherwise)
{
    const Attempt attempt;
    try {
        if (!attempt.hasCrashed())
            return work();
    } catch (const Standard_Failure&) {
    } catch (const std::exception&) { // also of the containers: shapes of damaged files lack parts
    }
    return otherwise;
}

template <class Work> ShapeResult guardedShape(const Work& work)
{
    return guarded(
        [&]() -> ShapeResult {
            try {
                return work();
            } catch (const Refusal& refusal) {
                return {refusal.status(), nullptr};
            }
        },
        {Zorv::eNoSuchShape, nullptr});
}

} // namespace zr::kernel
