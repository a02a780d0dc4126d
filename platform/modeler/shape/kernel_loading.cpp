#include <dlfcn.h>

#include "modeler/shape_kernel.h"

namespace
{
zr::ShapeKernel* load()
{
    void* const library = dlopen("libzrkernel.so", RTLD_NOW | RTLD_LOCAL); // beside this one
    const auto create =
        library ? reinterpret_cast<decltype(&zrNewShapeKernel)>(dlsym(library, "zrNewShapeKernel")) : nullptr;
    return create ? create() : nullptr;
}
} // namespace

zr::ShapeKernel* zr::shapeKernel()
{
    // Never taken down: shapes that live until the end hold forms of it.
    static ShapeKernel* const kernel = load();
    return kernel;
}
