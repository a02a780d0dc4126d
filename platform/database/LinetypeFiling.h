// Linetypes out of text files (.lin). A definition is a line "*NAME,description" and the pattern on the next:
// "A," and the lengths of dashes (above 0), dots (0) and gaps (below 0); a comma at the end goes on in the
// line after. A text or a shape may follow a length: ["GAS",STANDARD,S=.1,R=0,X=-.1,Y=-.05] or
// [BOX,marks.shx,S=.1]. A line that begins with a semicolon is a comment.
#pragma once

#include <vector>

#include "database/ZrDbLinetypeTableRecord.h"

class AFILE;

class LinetypeFiling
{
public:
    explicit LinetypeFiling(ZrDbDatabase* database);
    virtual ~LinetypeFiling();
    LinetypeFiling(const LinetypeFiling&) = delete;
    LinetypeFiling& operator=(const LinetypeFiling&) = delete;

    // Looks along the support folders; the ending may be missing. 0: open.
    int ln_llopen(int mode, const wchar_t* name);
    bool openShipped(); // the program's own file of this one's name, which it lies over; false: there is none
    void closeFile();
    void seek(long long offset);

    // Forwards to the next line that begins so; false at the end. Skip 0: simply the next line.
    bool getLine(int skip, wchar_t first);
    // The next definition whose name matches, or from the start of the file the one that has just that name.
    bool fi_fnd(const wchar_t* name, int wildcards, int fromStart);
    bool getRecord(bool report); // what stands under the line that was found; false: it makes no sense

    // Into the drawing. Where it lacks the style that is named for texts, that is the current one, or one
    // with the same letters if the current one has a height of its own.
    Zorv::ErrorStatus addRecord(ZrDbObjectId& id);
    Zorv::ErrorStatus setFromRecord(ZrDbLinetypeTableRecord* linetype) const;
    // Null when the file lacks it.
    Zorv::ErrorStatus openAndLoad(const wchar_t* name, const wchar_t* file, ZrDbObjectId& id);

    // "TICK (marks.shx)", which the definition that was read wants and nobody finds. Empty: there are all.
    ZrString missingShape() const;

    // For patterns that are typed, see there: false, or the error text set, when they can't be drawn.
    bool checkDashSpec(int scanned, wchar_t next, int index);
    void setPatternDashCount(int count);
    static int get_code_page_id(const wchar_t* line); // 0: the line names none

protected:
    struct Figure { // as it stands in the file
        int dash = 0;
        bool isText = false;
        ZrString name, style; // text or name of the shape; style or file of shapes
        double scale = 1, rotation = 0;
        ZrGePoint2d offset;
        ZrDbLinetypeTableRecord::Figure::Direction direction{};
    };
    struct Record {
        ZrString name, description;
        bool hasDescription = false;
        wchar_t alignment = L'A';
        int dashCount = 0;
        double dashes[ZrDbLinetypeTableRecord::mostDashes] = {};
        std::vector<Figure> figures;
    };

    void fail(unsigned message); // sets the error text

    ZrDbDatabase* m_database;
    AFILE* m_file = nullptr;
    ZrString m_path, m_line, m_error;
    bool m_silent = false;
    long long m_found = -1; // where the definition found last begins
    int m_lineNumber = 0;
    Record m_record;

private:
    bool parsePattern(const ZrString& pattern);
    bool parseFigure(const ZrString& text);
    unsigned faultOfPattern() const; // a message, 0: none
    ZrDbObjectId styleFor(const Figure& figure) const;

    long long m_lineStart = 0;
};

// From a linetype file into a drawing, unless it is there. eKeyNotFound: the file lacks it.
Zorv::ErrorStatus loadLinetype(const wchar_t* name, const wchar_t* file, ZrDbObjectId& id,
                               ZrDbDatabase* database);
