/*
 * Has entities print their own descriptions and looks for the expected pieces in the text. A host
 * that gathers messages stands in for the command line, and gives access to the working database
 * with its precisions. It must be in place before list is called, and is taken away at the end
 * because it lives on the stack.
 */
#include "database/ZrDbArc.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbText.h"
#include "drawing.h"
#include "runtime/utf8.h"

TEST_F(Drawing, EntitiesListThemselvesInTheDrawingsUnits)
{
    class Printer : public ZrDbHostApplicationServices
    {
    public:
        int readyToDisplayMessages() override { return 1; }
        void displayString(const wchar_t* text, int) override { printed += zr::toUtf8(text); }
        std::string printed;
    } host;
    zrdbSetHostApplicationServices(&host);
    host.setWorkingDatabase(&database);
    database.setLuprec(2);
    database.setAuprec(1);
    auto* const arc = new ZrDbArc({1, 2, 0}, 2.5, 0, 1.5707963267948966);
    arc->setColorIndex(1);
    ASSERT_EQ(zrdbPostToDb(arc, &database), Zorv::eOk);
    arc->list();
    // A quarter circle of radius 2.5 is 2.5 * 1.5708 = 3.927 long, written as 3.93. Angles get one
    // decimal from auprec. Searching for pieces leaves the order of the lines free.
    for (const char* const part : {"ARC\n", "Layer: 0\n", "Center: X=1.00  Y=2.00  Z=0.00", "Radius: 2.50\n",
                                   "End angle: 90.0\n", "Length: 3.93\n"})
        EXPECT_NE(host.printed.find(part), std::string::npos) << part << "in\n" << host.printed;
    host.printed.clear();
    // These are not added to a database, and still show the two decimals of the working one.
    ZrDbText({3, 4, 0}, L"Hall", {}, 0.5).list();
    ZrDbSolid({0, 0, 0}, {7, 0, 0}, {0, 1, 0}, {7, 1, 0}).list();
    ZrDbSpline({{8, 9, -2}, {9, 9, -2}, {9, 8, -2}, {8, 9, -2}}, 4, 0).list(); // a contour
    for (const char* const part : {"Text: Hall\n", "Point: X=3.00  Y=4.00", "Height: 0.50",
                                   "Point: X=7.00  Y=1.00", "Point: X=8.00  Y=9.00  Z=-2.00"})
        EXPECT_NE(host.printed.find(part), std::string::npos) << part << "in\n" << host.printed;
    host.setWorkingDatabase(nullptr);
    zrdbSetHostApplicationServices(nullptr);
}
