// All pages that the property sheets can have. Which of them a sheet gets is a rule, see rules/tab_order.h.
#pragma once

#include <memory>

#include "sheets/page.h"

struct PageEntry {
    SheetPage kind;
    int title;
    std::unique_ptr<Page> (*make)(CZVUiContext& sheet);  // null: another library brings the page
};
const PageEntry& pageEntry(SheetPage kind);
