// How a punch fits its holes to an edge: for the sheets that are printed and for their pictures.
#pragma once

struct HoleRow {
    int count = 2;
    double apart = 80;  // millimetres
};

/// Of as many holes as the unit can make at most. It makes two where the edge is too short for more.
constexpr HoleRow holesAlong(double edgeMillimetres, int most) {
    constexpr double kFromCorner = 12;
    const HoleRow row = {most, most == 3 ? 108.0 : 80.0};
    return (most - 1) * row.apart + 2 * kFromCorner <= edgeMillimetres ? row : HoleRow{};
}
