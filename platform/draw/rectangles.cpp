/*
 * Arithmetic on rectangles whose left and top edges lie inside and whose right and bottom edges
 * lie outside. Null pointers give FALSE, except in IsRectEmpty, where a missing rectangle counts
 * as empty.
 */
#include <winuser.h>

#include <algorithm>

BOOL OffsetRect(LPRECT area, int dx, int dy) {
    if (!area) return FALSE;
    *area = {area->left + dx, area->top + dy, area->right + dx, area->bottom + dy};
    return TRUE;
}

BOOL InflateRect(LPRECT area, int dx, int dy) {
    if (!area) return FALSE;
    *area = {area->left - dx, area->top - dy, area->right + dx, area->bottom + dy};
    return TRUE;
}

BOOL IsRectEmpty(const RECT* area) {
    return !area || area->right <= area->left || area->bottom <= area->top;
}

// `common` is worked out before the result is written, so the result may be one of the inputs.
// Rectangles that only touch, 0 to 10 and 10 to 20, share nothing: the result is zeroed.
BOOL IntersectRect(LPRECT result, const RECT* first, const RECT* second) {
    if (!result || !first || !second) return FALSE;
    const RECT common = {std::max(first->left, second->left), std::max(first->top, second->top),
                         std::min(first->right, second->right), std::min(first->bottom, second->bottom)};
    if (IsRectEmpty(first) || IsRectEmpty(second) || IsRectEmpty(&common)) {
        *result = {};
        return FALSE;
    }
    *result = common;
    return TRUE;
}

BOOL EqualRect(const RECT* first, const RECT* second) {
    return first && second && first->left == second->left && first->top == second->top &&
           first->right == second->right && first->bottom == second->bottom;
}

BOOL PtInRect(const RECT* area, POINT point) {
    return area && point.x >= area->left && point.x < area->right && point.y >= area->top &&
           point.y < area->bottom;
}
