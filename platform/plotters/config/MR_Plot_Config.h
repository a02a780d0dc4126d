// One plot device as it is set up. What a device has nothing to say about is null.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "plotters/config/media.h"

struct MR_Flags {
    static constexpr unsigned MayPlotToFile = 10; // of input and output

    unsigned bits = 0;
    bool get_flag(unsigned number) const { return bits >> number & 1; }
};

struct MR_Port {
    enum Kind : int { Service = 1, File = 2 };
    int kind = File;
};

struct MR_Plotter_IO_Capabilities {
    std::wstring defaultExtension;
    std::vector<MR_Port> ports;
    MR_Flags flags;
};

struct MR_Plotter_IO_Configuration {
    enum Connection : int { LocalPort = 3, NetworkPrinter = 6 };

    bool plotsToFile = false;
    bool isAlwaysConnected = false; // to something else than a file
    int connection = LocalPort;
    std::wstring port;
};

struct MR_ResColorMem_Settings {
    float largestResolution = 0; // dots per inch
};

struct MR_ResColorMem_Configuration {
    std::shared_ptr<MR_ResColorMem_Settings> settings;
};

struct MR_Custom_Configurations {
    std::map<std::wstring, std::wstring> items;

    const std::wstring* find(const std::wstring& name) const; // null: there is no such item
};

struct MR_Plotter_Configuration {
    std::shared_ptr<MR_Plotter_IO_Configuration> io;
    std::shared_ptr<MR_Media_Configuration> media;
    std::shared_ptr<MR_ResColorMem_Configuration> resolution;
    std::shared_ptr<MR_Custom_Configurations> custom;

    const std::shared_ptr<MR_Plotter_IO_Configuration>& get_io_configuration() const { return io; }
    const std::shared_ptr<MR_Media_Configuration>& get_media_configuration() const { return media; }
};

struct MR_Plotter_Capabilities {
    std::shared_ptr<MR_Plotter_IO_Capabilities> io;
    std::shared_ptr<MR_Media_Capabilities> media;
    bool paintsPictures = true; // else lines alone

    const std::shared_ptr<MR_Plotter_IO_Capabilities>& get_io_capabilities() const { return io; }
};

struct MR_Model {
    std::wstring name, driver;
    std::wstring printers[2]; // under which the system knows it
    bool isSystemDefault = false;
    std::wstring path; // of the file with the papers that users made
};

struct MR_Family {
    std::wstring name;
};

struct MR_Meta_Capabilities {
    enum Number : int { File = 0, SystemPrinter = 1, SystemPrinterFile = 2 };

    std::shared_ptr<MR_Model> model;
    std::shared_ptr<MR_Family> family;
    std::wstring description;
    int number = File;

    const std::shared_ptr<MR_Model>& get_model() const { return model; }
    const std::shared_ptr<MR_Family>& get_family() const { return family; }
    bool isSystemPrinter() const { return number == SystemPrinter || number == SystemPrinterFile; }
};

struct MR_Plotter_Class_Factory {
    std::shared_ptr<MR_Media_Size> makeMediaSize() const { return std::make_shared<MR_Media_Size>(); }
    std::shared_ptr<MR_Media_Description> makeMediaDescription() const
    {
        return std::make_shared<MR_Media_Description>();
    }
};

struct MR_Plotter_Definition {
    std::shared_ptr<MR_Plotter_Configuration> configuration;
    std::shared_ptr<MR_Plotter_Capabilities> capabilities;
    std::shared_ptr<MR_Meta_Capabilities> meta;
    std::shared_ptr<MR_Plotter_Class_Factory> factory;

    const std::shared_ptr<MR_Plotter_Configuration>& get_plotter_configuration() const
    {
        return configuration;
    }
    const std::shared_ptr<MR_Plotter_Capabilities>& get_plotter_capabilities() const { return capabilities; }
    const std::shared_ptr<MR_Meta_Capabilities>& get_meta_capabilities() const { return meta; }
};

class MR_Plot_Config
{
public:
    enum class Driver { Pdf, Png };

    // Where a paper that a user made is written down.
    struct MediaPlace {
        std::wstring modelPath;         // empty: a new file in the folder
        std::wstring configurationPath; // the device's own file
        std::wstring paperFolder;
        std::wstring source, sourceEntry;
    };

    Driver driver = Driver::Pdf;
    std::wstring description;
    bool namesFolder = false; // plots go to a folder rather than to a file that one names
    std::shared_ptr<MR_Plotter_Definition> definition;

    const std::shared_ptr<MR_Plotter_Definition>& get_plotter_definition() const { return definition; }
    // False: the file can't be written, and the device stays as it was.
    bool addMedia(const MR_Media_Size& size, const MR_Media_Description& description,
                  const MediaPlace& place);
};

namespace pcfg
{
bool equal_no_case(const std::wstring& a, const std::wstring& b);
}
