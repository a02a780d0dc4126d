// The kernel throws, crashes, runs out of memory and prints to the terminal: nothing of it gets beyond this.
#pragma once

#include <exception>
#include <optional>
#include <utility>

#include <Standard_Failure.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/guard/crashes.h"
#include "kernel/guard/silence.h"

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
    const Silence whileItWorks;
    try {
        std::optional<decltype(work())> result;
        if (survives([&] { result.emplace(work()); }))
            return *std::move(result);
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
