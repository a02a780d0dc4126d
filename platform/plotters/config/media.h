// Papers of a plot device.
#pragma once

#include <memory>
#include <string>
#include <vector>

struct MR_Float_XY {
    float x = 0, y = 0;
};

struct MR_Float_Rectangle {
    float xmin = 0, xmax = 0, ymin = 0, ymax = 0;
};

struct MR_Media_Group {
    enum Enum : int { Unknown = -1, Inches = 14, Millimetres = 15, Pixels = 16 }; // devices know others, too
};

struct MR_Media_Size {
    enum Kind : int { BuiltIn = 0, UserDefined = 2, Any = 3 };

    std::wstring canonical, local;
    MR_Media_Group::Enum group = MR_Media_Group::Unknown;
    bool isAcross = false; // the long side lies
    float width = 0, height = 0;
    std::wstring description; // its name
    int kind = BuiltIn;
};

struct MR_Media_Description {
    bool isDimensional = true; // else pixels
    std::wstring canonical, local;
    MR_Float_XY size; // millimetres, or pixels
    MR_Float_Rectangle printable;
    float printableArea = 0;
    int kind = MR_Media_Size::BuiltIn;
};

struct MR_Media_Info {
    MR_Float_XY size;
    MR_Float_Rectangle printable;
    MR_Media_Group::Enum group = MR_Media_Group::Unknown;
};

struct MR_Media_Names {
    std::wstring canonical, local;
};

struct MR_Media_Source_Entry {
    std::wstring name;
    std::vector<std::wstring> media;
};

struct MR_Media_Source {
    std::wstring name;
    std::vector<std::shared_ptr<MR_Media_Source_Entry>> entries;

    std::shared_ptr<MR_Media_Source_Entry> get_source_entry(const std::wstring& wanted) const;
};

// A paper in short. Its size is in millimetres, or in pixels as its group says.
struct MR_Paper {
    std::wstring canonical, local;
    MR_Media_Group::Enum group = MR_Media_Group::Millimetres;
    MR_Float_XY size;
    MR_Float_Rectangle printable;
    int kind = MR_Media_Size::BuiltIn;
};

// What the device can take. Unknown names give null.
class MR_Media_Capabilities
{
public:
    std::vector<std::shared_ptr<MR_Media_Size>> sizes;
    std::vector<std::shared_ptr<MR_Media_Description>> descriptions;
    std::vector<std::shared_ptr<MR_Media_Source>> sources;
    std::wstring defaultSize;

    const std::wstring& get_default_media_size() const { return defaultSize; }
    std::shared_ptr<MR_Media_Size> get_media_size(const std::wstring& canonical) const;
    std::shared_ptr<MR_Media_Description> get_media_description(const std::wstring& canonical) const;
    std::shared_ptr<MR_Media_Source> get_media_source(const std::wstring& name) const;
    void add(const MR_Media_Size& size,
             const MR_Media_Description& description); // in place of one of that name
    void add(const MR_Paper& paper);
};

// What is in it.
struct MR_Media_Configuration {
    enum SourceMode : int { AnySource = 0, FromSource = 1 };

    int sourceMode = AnySource;
    std::wstring source, sourceEntry;

    const std::wstring& get_media_source() const { return source; }
    const std::wstring& get_media_source_entry() const { return sourceEntry; }
};
