// Finds plot devices, opens them, and answers for their papers.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "plotters/config/MR_Exception.h"
#include "plotters/config/MR_Plot_Config.h"

class MR_Thin_Plot_Config_Manager
{
public:
    using Config = std::shared_ptr<MR_Plot_Config>;
    enum StyleKinds : long { NamedTables = 3, ColourTables = 4, AllTables = 7 };

    explicit MR_Thin_Plot_Config_Manager(std::shared_ptr<MR_Error_Handler> errors);

    // Lists are filled anew; false: nothing could be read.
    bool listPrinters(std::vector<std::wstring>& names, std::vector<std::wstring>& identifiers) const;
    bool listConfigurations(const std::wstring& folders,
                            std::vector<std::wstring>& files) const; // split by ";"
    bool listStyleTables(const std::wstring& folders, long kinds, std::vector<std::wstring>& files) const;

    Config openPrinter(const std::wstring& name) const; // null: there is none of that name
    Config openFile(const std::wstring& path) const;    // throws MR_Exception when it isn't one
    bool save(const MR_Plot_Config& config, const std::wstring& path) const;
    std::wstring valueOf(const std::wstring& file, const std::wstring& name) const; // "\meta\short_net_name"

    // The one in force, if any.
    const Config& currentConfig() const { return m_current; }
    const std::wstring& currentName() const { return m_currentName; }
    void setCurrent(Config config, std::wstring name);

    bool mediaNames(const MR_Plot_Config& config, std::vector<MR_Media_Names>& names) const;
    std::shared_ptr<MR_Media_Info> mediaInfo(const MR_Plot_Config& config,
                                             const std::wstring& canonical) const;
    std::wstring defaultMedia(const MR_Plot_Config& config) const;

    const std::shared_ptr<MR_Error_Handler>& errorHandler() const { return m_errors; }

private:
    std::wstring m_currentName;
    std::shared_ptr<MR_Error_Handler> m_errors;
    Config m_current;
};
