// One plot device that can be chosen.
#pragma once

#include "plotting/ZrPlObject.h"
#include "runtime/ZrString.h"

#include <optional>

enum class DeviceType : int {
    NotSet = -1,
    Printer = 0, // of the system; also the device that plots nothing
    File = 1,    // a device file describes it
    NameOnly = 2
};

class ZrPlPlotConfigInfo : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlPlotConfigInfo)

public:
    ZrPlPlotConfigInfo() = default;
    ZrPlPlotConfigInfo(const wchar_t* deviceName, const wchar_t* fullPath, DeviceType type);
    ZrPlPlotConfigInfo(const ZrPlPlotConfigInfo& other) : ZrPlObject(), m_data(other.m_data) {}
    ZrPlPlotConfigInfo& operator=(const ZrPlPlotConfigInfo& other);
    Zorv::ErrorStatus copyFrom(const ZrRxObject* other) override;

    // Null when not set. Printers have their name as path.
    const wchar_t* fullPath() const { return textOf(m_data.fullPath); }
    const wchar_t* deviceName() const { return textOf(m_data.deviceName); }
    const wchar_t* deviceId() const { return textOf(m_data.deviceId); } // as the system numbers its printers
    DeviceType deviceType() const { return m_data.type; }
    void setFullPath(const wchar_t* text) { set(m_data.fullPath, text); }
    void setDeviceName(const wchar_t* text) { set(m_data.deviceName, text); }
    void setDeviceId(const wchar_t* text) { set(m_data.deviceId, text); }
    void setDeviceType(DeviceType type) { m_data.type = type; }

private:
    using Text = std::optional<ZrString>;
    struct Data {
        Text fullPath, deviceName, deviceId;
        DeviceType type = DeviceType::NotSet;
    };

    static const wchar_t* textOf(const Text& text) { return text ? text->c_str() : nullptr; }
    static void set(Text& place, const wchar_t* text);

    Data m_data;
};
