/*
 * Fills and copies the record of one plot device, whose texts keep a null pointer apart from an
 * empty string.
 */
#include "plotting/ZrPlPlotConfigInfo.h"

#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotConfigInfo, L"ZrPlObject", nullptr)

ZrPlPlotConfigInfo::ZrPlPlotConfigInfo(const wchar_t* deviceName, const wchar_t* fullPath, DeviceType type)
{
    setDeviceName(deviceName);
    setFullPath(fullPath);
    m_data.type = type;
}

ZrPlPlotConfigInfo& ZrPlPlotConfigInfo::operator=(const ZrPlPlotConfigInfo& other)
{
    m_data = other.m_data;
    return *this;
}

Zorv::ErrorStatus ZrPlPlotConfigInfo::copyFrom(const ZrRxObject* other)
{
    // An object of another class, for which the cast gives null, leaves this record as it was.
    const ZrPlPlotConfigInfo* const info = cast(other);
    if (!info)
        return Zorv::eWrongKind;
    *this = *info;
    return Zorv::eOk;
}

void ZrPlPlotConfigInfo::set(Text& place, const wchar_t* text)
{
    if (text)
        place = ZrString(text);
    else
        place.reset();
}
