#include "pal/services.h"

#include <dlfcn.h>

#include "runtime/install.h"
#include "runtime/utf8.h"

namespace zr
{
void* findService(const char* function)
{
    static void* const library =
        dlopen((toUtf8(installFolder()) + "/lib/libzrservices.so").c_str(), RTLD_NOW | RTLD_LOCAL);
    return library ? dlsym(library, function) : nullptr;
}

static const LocalServices* localServices()
{
    static const auto find = reinterpret_cast<decltype(&zrLocalServices)>(findService("zrLocalServices"));
    return find ? find() : nullptr;
}

HttpReply askLocalService(const std::string& port, const std::string& method, const std::string& path,
                          const std::string& body)
{
    const LocalServices* const services = localServices();
    return services ? services->ask(port, method, path, body) : HttpReply();
}

std::string sha1(const std::string& bytes)
{
    const LocalServices* const services = localServices();
    return services ? services->sha1(bytes) : std::string();
}
} // namespace zr
