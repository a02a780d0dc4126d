// What handles of pictures, brushes and their like stand for.
#pragma once

namespace zr
{
struct GdiObject {
    virtual ~GdiObject() = default;
};
} // namespace zr
