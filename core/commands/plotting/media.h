// One paper of a plot device. A device is asked about it only when somebody wants to know.
#pragma once

#include <memory>

#include "database/ZrDbPlotSettings.h"
#include "plotting/none_media.h"

class MR_Plot_Config;

class IBoundsObj
{
public:
    virtual ~IBoundsObj() = default;
    virtual const ZrString& getCanName() const = 0;
    virtual const ZrString& getLocalName() const = 0;
    virtual MR_Float_XY getBounds() const = 0; // of the sheet; 0, 0 when the device doesn't know it
    virtual MR_Float_Rectangle getPrintable() const = 0;
    virtual MR_Media_Group::Enum getGroup() const = 0;
};

class NoneMediaBoundsObj : public IBoundsObj
{
public:
    explicit NoneMediaBoundsObj(const NoneMediaInfo& media) : m_media(media) {} // must outlive this

    const ZrString& getCanName() const override { return m_media.canonical; }
    const ZrString& getLocalName() const override { return m_media.local; }
    MR_Float_XY getBounds() const override { return m_media.size; }
    MR_Float_Rectangle getPrintable() const override { return m_media.printable; }
    MR_Media_Group::Enum getGroup() const override { return m_media.group; }

private:
    const NoneMediaInfo& m_media;
};

class BoundsObj : public IBoundsObj
{
public:
    BoundsObj(const wchar_t* canonical, const wchar_t* local, std::shared_ptr<MR_Plot_Config> device)
        : m_canonical(canonical), m_local(local), m_device(std::move(device))
    {
    }

    const ZrString& getCanName() const override { return m_canonical; }
    const ZrString& getLocalName() const override { return m_local; }
    MR_Float_XY getBounds() const override { return info().size; }
    MR_Float_Rectangle getPrintable() const override { return info().printable; }
    MR_Media_Group::Enum getGroup() const override { return info().group; }

private:
    const MR_Media_Info& info() const;

    ZrString m_canonical, m_local;
    std::shared_ptr<MR_Plot_Config> m_device;
    mutable std::shared_ptr<MR_Media_Info> m_info; // asked again while there is none
};

// The units that a group of papers is measured in; pixels and unknown groups in neither.
enum class MediaClass { Inches, Metric, Neither };
MediaClass mediaClassOf(MR_Media_Group::Enum group);
bool isMetricDrawing(); // its papers are
ZrDbPlotSettings::PlotPaperUnits
getPlotPaperUnits(MR_Media_Group::Enum group); // that its papers are measured in
