/*
 * Searches the datatype table from the front for a name, passing over entries without a path.
 */
#include "datatypes.h"

#include <iterator>

#include "text.h"

std::optional<int> datatypeIndexOf(std::u16string_view name) {
    for (int i = 0; i < static_cast<int>(std::size(kDatatypes)); ++i)
        if (kDatatypes[i].path && equalNoCase(kDatatypes[i].name, name)) return i;
    return {};
}
