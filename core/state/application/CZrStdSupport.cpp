#include "application/CZrStdSupport.h"

#include "application/ZrApAppImp.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "settings/search_path.h"

namespace
{
constexpr const wchar_t* service = L"ZrStd";
constexpr const wchar_t* module = L"ZrStd.zrx";
constexpr const wchar_t* standards = L"dws";
} // namespace

bool CZrStdSupport::enableZrStdSupport()
{
    ZrString path;
    m_isEnabled = zrrxServiceIsRegistered(service) || MainSearchPath::FindExactName(module, path, 0);
    return m_isEnabled;
}

bool CZrStdSupport::disableZrStdSupport()
{
    m_isEnabled = false;
    return zrrxServiceIsRegistered(service) && zrrxUnloadModule(module, true);
}

void CZrStdSupport::appendStdExtensionToList(ZrString& extensions) const
{
    if (m_isEnabled)
        extensions += ZrString(L";") + standards;
}

bool CZrStdSupport::hasStdExtension(const CZrUiPathname& path)
{
    return path.VerifyExtension(standards);
}

bool CZrStdSupport::hasStdExtension(const wchar_t* name)
{
    CZrUiPathname path;
    return path.Parse(name, false) == 0 && hasStdExtension(path);
}

CZrStdSupport* ZrApAppImp::stdSupportManager()
{
    static CZrStdSupport support;
    return &support;
}
