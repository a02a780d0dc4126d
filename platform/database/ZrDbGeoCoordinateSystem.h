// Coordinate systems of maps.
#pragma once

struct ZrDbGeoCoordinateSystem {
    enum class Unit : int {
    }; // lengths from 1, angles from 1001: core/scripting/map_units.messages names them
};
