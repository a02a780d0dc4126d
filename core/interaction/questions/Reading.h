// One look at what the user types or shows by now: for questions that only one command asks, and for objects
// that follow the pointer. Each request says whether a value was given, and leaves it as it was if not;
// `status` tells what came instead.
#pragma once

#include <memory>
#include <optional>

#include "database/local_points.h"
#include "requests/read_status.h"
#include "runtime/ZrString.h"

class CZrGetUserInput;

class Reading
{
public:
    struct Wishes {
        unsigned control = 0;  // InputControl
        unsigned extended = 0; // InputExtended
    };
    explicit Reading(const Wishes& wishes, const ZrString& options = {}); // these as questions carry them
    ~Reading();
    Reading(const Reading&) = delete;
    Reading& operator=(const Reading&) = delete;

    bool point(LocalPoint& point);
    bool nextPoint(LocalPoint& point); // a band leads there from the last one, and ortho holds
    bool displacement(LocalVector& way);

    // `way`: where it was shown. None: it was typed.
    bool length(double& length, std::optional<LocalVector>* way = nullptr);
    bool factor(double& factor, std::optional<LocalVector>* way);   // of sizes; also "1/25.4"
    bool cell(double& length, std::optional<UserVector>& diagonal); // a length, or corner to corner
    bool factors(double& x, double& y, bool* isShown);              // one that is typed counts for both

    bool angle(double& angle);     // from the drawing's base angle
    bool direction(double& angle); // as flat objects count; what is typed starts from the user's X axis

    bool count(unsigned& number); // up to 4294967295

    int status() const { return m_status; } // UDStatus, or the place of an option
    unsigned how() const;                   // InputResult
    bool isTyped() const;

private:
    bool take(int status);

    const std::unique_ptr<CZrGetUserInput> m_input;
    int m_status = 0;
};
