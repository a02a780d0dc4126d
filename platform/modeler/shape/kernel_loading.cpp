#include <dlfcn.h>

#include "modeler/shape_kernel.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

namespace
{
zr::ShapeKernel* load()
{
    // By its whole name: a bare one is looked for beside the caller, which the sanitizers take to be
    // themselves.
    const std::string path = zr::toUtf8(zr::installFolder()) + "/lib/libzrkernel.so";
    void* const library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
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
