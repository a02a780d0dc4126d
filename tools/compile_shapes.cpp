// compile_shapes SOURCE.shp RESULT.shx
#include <cstdio>
#include <fstream>
#include <iterator>

#include "fonts/shape_compiler.h"

int main(int count, char** arguments)
{
    if (count != 3) {
        std::fputs("compile_shapes SOURCE.shp RESULT.shx\n", stderr);
        return 2;
    }
    std::ifstream source(arguments[1], std::ios::binary);
    const auto result = zr::compileShapes(std::string(std::istreambuf_iterator<char>(source), {}));
    if (result.fault != zr::ShapeFault::None || result.count == 0) {
        std::fprintf(stderr, "%s:%d: fault %d (%lld)\n", arguments[1], result.line,
                     static_cast<int>(result.fault), result.value);
        return 1;
    }
    std::ofstream compiled(arguments[2], std::ios::binary);
    compiled.write(result.bytes.data(), static_cast<std::streamsize>(result.bytes.size()));
    return compiled.close(), compiled ? 0 : 1;
}
