#include "reporting/ZrTelemetryReporter.h"

#include <utility>

namespace
{
const wchar_t* const coreErrors = L"zrresource.hx";

ZrTelemetryReporter* installed = nullptr;
} // namespace

ZrTelemetryReporter& ZrTelemetryReporter::instance()
{
    static ZrTelemetryReporter silent;
    return installed ? *installed : silent;
}

ZrTelemetryReporter* ZrTelemetryReporter::install(ZrTelemetryReporter* reporter)
{
    return std::exchange(installed, reporter);
}

void zredLogNonFatalErrorHelper(const wchar_t* source, int id)
{
    ZrTelemetryReporter::instance().reportNonCriticalError(source, id);
}

void zredLogNonFatalErrorHelperEx(const wchar_t* source, int id, ZrTelemetryReporter::Texts texts)
{
    ZrTelemetryReporter::instance().reportNonCriticalErrorWithParams(source, id, texts);
}

void zredLogNonFatalMgdErrorHelperEx(const wchar_t* source, const wchar_t* key,
                                     ZrTelemetryReporter::Texts texts)
{
    ZrTelemetryReporter::instance().reportNonCriticalManagedErrorWithParams(source, key, texts);
}

void zredLogNonFatalCoreErrorHelper(int id)
{
    zredLogNonFatalErrorHelper(coreErrors, id);
}

void zredLogNonFatalCoreErrorHelperEx(int id, ZrTelemetryReporter::Texts texts)
{
    zredLogNonFatalErrorHelperEx(coreErrors, id, texts);
}
