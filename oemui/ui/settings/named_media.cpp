/*
 * Ties the paper type numbers in a settings block to marks of their names, so that a type is found
 * again after the list was renumbered. The two noting functions write number and mark into
 * namedMedia. followNamedMedia later passes each paper's number through currentNumber, which
 * compares the marks with today's list, and then notes the result afresh.
 */
#include "settings/named_media.h"

#include <algorithm>

// noteNamedMedia fills namedMedia by the index of the paper, so the two must grow together.
static_assert(std::size(kPapersOfDocument) == std::size(PrivateDevmode{}.namedMedia));

void noteNamedMedia(PrivateDevmode& settings, std::span<const ListedName> named) {
    for (std::size_t i = 0; i < std::size(kPapersOfDocument); ++i) {
        const std::int32_t number = (settings.*kPapersOfDocument[i]).media;
        const auto type = std::ranges::find(named, static_cast<DWORD>(number), &ListedName::number);
        settings.namedMedia[i] =
            type == named.end() ? NamedMedium{} : NamedMedium{number, markOfName(type->name)};
    }
}

void noteNamedMedium(PrivateDevmode& settings, DWORD medium, std::span<const ListedName> named) {
    const auto type = std::ranges::find(named, medium, &ListedName::number);
    if (type == named.end()) return;
    const NamedMedium note{static_cast<std::int32_t>(medium), markOfName(type->name)};
    // An entry with the same number is used again. If an empty one comes before it, that one is
    // taken, and it wins because currentNumber also searches from the front.
    const auto isFree = [&](const NamedMedium& each) { return !each.name || each.number == note.number; };
    const auto place = std::ranges::find_if(settings.namedMedia, isFree);
    // It counts in place of the one that the settings have for the document, the first.
    *(place == std::end(settings.namedMedia) ? settings.namedMedia : place) = note;
}

std::optional<DWORD> currentNumber(const PrivateDevmode& settings, DWORD medium,
                                   std::span<const ListedName> named) {
    const auto noted = std::ranges::find_if(settings.namedMedia, [&](const NamedMedium& each) {
        return each.name && static_cast<DWORD>(each.number) == medium;
    });
    if (noted == std::end(settings.namedMedia)) return medium;
    const auto isNoted = [&](const ListedName& each) { return markOfName(each.name) == noted->name; };
    // Several may have the name: then it stays the same one.
    if (const auto same = std::ranges::find(named, medium, &ListedName::number);
        same != named.end() && isNoted(*same))
        return medium;
    // If type 5 is deleted and 6 moves up to 5, a noted 6 no longer matches by number, and its
    // mark leads to 5.
    const auto type = std::ranges::find_if(named, isNoted);
    return type == named.end() ? std::nullopt : std::optional(type->number);
}

void followNamedMedia(PrivateDevmode& settings, std::span<const ListedName> named, DWORD usual) {
    for (const auto paper : kPapersOfDocument) {
        std::int32_t& medium = (settings.*paper).media;
        medium = static_cast<std::int32_t>(
            currentNumber(settings, static_cast<DWORD>(medium), named).value_or(usual));
    }
    // This must wait until the loop is done: it overwrites the marks by which currentNumber
    // follows the remaining papers.
    noteNamedMedia(settings, named);
}
