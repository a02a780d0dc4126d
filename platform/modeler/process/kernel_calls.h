// The functions of the kernel by their numbers, for the program that asks and the process that answers.
#pragma once

#include <tuple>
#include <type_traits>

#include "modeler/process/wire.h"

namespace zr::process
{

// What comes over holds texts and lists itself; functions may take less.
template <class T> struct Kept {
    using Type = std::remove_cvref_t<T>;
};
// A string_view would point into memory that nobody owns once the text has come over, so the
// receiving side holds a string.
template <> struct Kept<std::string_view> {
    using Type = std::string;
};

template <class Function> struct Signature;
// Takes a pointer to a member function apart. Arguments are held without const and reference, so
// that the tuple can be filled from a message before the function is called.
template <class R, class... A> struct Signature<R (ShapeKernel::*)(A...)> {
    using Result = R;
    using Arguments = std::tuple<typename Kept<A>::Type...>;

    // What a function writes into its arguments comes back, too.
    template <class F, class... Values> static void outcome(F& f, Values&... values)
    {
        // Only parameters that are non-const references pass. For areaProperties(const
        // SharedShape&, AreaProperties&), f sees the properties but not the shape. They go in the
        // order of the parameters, which the writing and the reading side both rely on.
        const auto tell = [&]<class Given>(std::type_identity<Given>, auto& value) {
            if constexpr (std::is_lvalue_reference_v<Given> &&
                          !std::is_const_v<std::remove_reference_t<Given>>)
                f(value);
        };
        (tell(std::type_identity<A>(), values), ...);
    }
};

// A function's number is its place in the list. Program and process must be built with the same
// order, or a call would reach another function.
template <auto... functions> struct CallList {
    template <auto function> static constexpr unsigned numberOf()
    {
        // Counts through the whole list and notes the place of the match: box gives 0, wedge 1. A
        // function that isn't listed gives 0 too; has() tells the difference.
        unsigned number = 0, found = 0;
        ((isSame<function, functions>() ? void(found = number++) : void(++number)), ...);
        return found;
    }
    template <auto function> static constexpr bool has() { return (isSame<function, functions>() || ...); }
    template <auto a, auto b> static constexpr bool isSame()
    {
        // Pointers to members of different types can't be compared, so the comparison is compiled
        // for equal types alone.
        if constexpr (std::same_as<decltype(a), decltype(b)>)
            return a == b;
        return false;
    }
};

using K = ShapeKernel;
using KernelCalls =
    CallList<&K::box, &K::wedge, &K::frustum, &K::sphere, &K::torus, &K::pyramid, &K::ofMesh, &K::transformed,
             &K::stretched, &K::combined, &K::united, &K::leftOf, &K::areas, &K::flatFace, &K::faceOf,
             &K::areaProperties, &K::extruded, &K::revolved, &K::swept, &K::lofted, &K::extrudedLine,
             &K::revolvedLine, &K::sweptLine, &K::loftedLines, &K::thickened, &K::solidWithin, &K::skin,
             &K::turnedOver, &K::lookingAway, &K::isBackOf, &K::offset, &K::enclosed, &K::trimmed,
             &K::untrimmed, &K::extended, &K::filleted, &K::patched, &K::patchedLine, &K::blended, &K::net,
             &K::imprinted, &K::partRound, &K::cut, &K::split, &K::section, &K::rounded, &K::roundedWith,
             &K::intoFace, &K::bevelled, &K::withFacesExtruded, &K::withFacesMoved, &K::withEdgesMoved,
             &K::withCornersMoved, &K::withFacesOffset, &K::withFacesLeaning, &K::withoutFaces, &K::hollowed,
             &K::cleaned, &K::pieces, &K::isolinesThrough, &K::curveOnFace, &K::sectionLines, &K::crossings,
             &K::projected, &K::splineFaces, &K::withNet, &K::rebuilt, &K::parametersAt, &K::massProperties,
             &K::rayHits, &K::facets, &K::isolines, &K::asExchangeText, &K::ofExchangeText, &K::isValid>;

} // namespace zr::process
