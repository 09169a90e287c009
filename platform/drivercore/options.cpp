/*
 * Keeps, for each option, a count of the reasons against it, so that asking for a conflict is one
 * lookup and the work falls on changing a choice. A change runs through choose() to count(), which
 * tracks how full each combination is and lets block() adjust the counts; exclude() goes to
 * block() directly. resolve() rests on this: settle() clears the choices and makes them again by
 * rank, in rounds until nothing conflicts or the tries run out.
 */
#include "drivercore/options.h"

#include <algorithm>
#include <utility>

namespace platform::drivercore {

Choices::Choices(std::shared_ptr<const Description> description) : description_(std::move(description)) {
    const std::size_t features = description_->features.size();
    // Starting at -1 matters: choose() returns early for an option that is already chosen, so
    // defaults written here directly would never be counted.
    chosen_.assign(features, -1);
    chosenIn_.assign(description_->combinations.size(), 0);
    blockedBy_.assign(description_->optionCount(), 0);
    // Each resize fills the options up to the next feature's first one: first options 0, 2, 5 give
    // 0 0 1 1 1.
    for (std::uint32_t i = 0; i < features; ++i) featureOf_.resize(description_->firstOption[i + 1], i);
    for (std::size_t i = 0; i < features; ++i)
        choose(static_cast<int>(i), description_->features[i].defaultOption);
}

const Option& Choices::chosenOption(int feature) const {
    return description_->features[static_cast<std::size_t>(feature)]
        .options[static_cast<std::size_t>(chosen(feature))];
}

void Choices::choose(int feature, int option) {
    const std::size_t index = static_cast<std::size_t>(feature);
    if (option < -1 || option >= static_cast<int>(description_->features[index].options.size())) return;
    const int previous = std::exchange(chosen_[index], option);
    if (previous == option) return;
    const std::uint32_t first = description_->firstOption[index];
    // The old option is given up before the new one counts, so a watcher can hear that an option
    // is freed and, a moment later, blocked again.
    if (previous >= 0) count(first + static_cast<std::uint32_t>(previous), -1);
    if (option >= 0) count(first + static_cast<std::uint32_t>(option), 1);
}

bool Choices::isChosen(std::uint32_t option) const {
    const std::uint32_t feature = featureOf_[option];
    return chosen_[feature] == static_cast<int>(option - description_->firstOption[feature]);
}

/// An option is blocked by a combination when all its other options are chosen. So a combination blocks
/// nothing while two or more are missing, the missing one while one is, and every one when none is.
void Choices::count(std::uint32_t option, int difference) {
    // With A, B and C in a combination and A and B chosen, C is blocked. Choosing C fills it, 2 to
    // 3, and blocks A and B too; giving up A then, 3 to 2, frees B and C but leaves A blocked.
    for (const std::uint32_t index : description_->combinationsOf(option)) {
        const auto& members = description_->combinations[index];
        const std::size_t before = chosenIn_[index];
        chosenIn_[index] = static_cast<std::uint8_t>(static_cast<int>(before) + difference);
        // The larger of the two counts picks the branch, so giving an option up undoes what
        // choosing it did.
        const std::size_t more = std::max<std::size_t>(before, chosenIn_[index]);
        if (more == members.size()) {
            // Complete now or before: all the others are blocked or free, this one is blocked either way.
            for (const std::uint32_t member : members)
                if (member != option) block(member, difference);
        } else if (more + 1 == members.size()) {
            for (const std::uint32_t member : members)
                if (member != option && !isChosen(member)) block(member, difference);
        }
    }
}

void Choices::block(std::uint32_t option, int difference) {
    const bool before = blockedBy_[option] != 0;
    blockedBy_[option] += static_cast<std::uint32_t>(difference);
    const bool now = blockedBy_[option] != 0;
    // Only a step between 0 and 1 is told. The call comes in the middle of count(), so answers for
    // other options may still change.
    if (before == now || !watcher_.call) return;
    const std::uint32_t feature = featureOf_[option];
    watcher_.call(static_cast<int>(feature), static_cast<int>(option - description_->firstOption[feature]),
                  now);
}

void Choices::exclude(int feature, int option) {
    missing_.push_back(description_->firstOption[static_cast<std::size_t>(feature)] +
                       static_cast<std::uint32_t>(option));
    block(missing_.back(), 1);
}

bool Choices::conflicts(int feature, int option) const {
    return blockedBy_[description_->firstOption[static_cast<std::size_t>(feature)] +
                      static_cast<std::uint32_t>(option)] != 0;
}

// Each feature needs a choice here: -1, as fitted() leaves it for a document's features, has no
// entry in blockedBy_.
bool Choices::hasConflict() const {
    for (std::size_t i = 0; i < chosen_.size(); ++i)
        if (conflicts(static_cast<int>(i), chosen_[i])) return true;
    return false;
}

std::vector<std::vector<int>> Choices::clashes() const {
    std::vector<std::vector<int>> result;
    for (const std::uint32_t option : missing_)
        if (isChosen(option)) result.push_back({static_cast<int>(featureOf_[option])});
    for (std::size_t i = 0; i < chosenIn_.size(); ++i) {
        const auto& members = description_->combinations[i];
        if (chosenIn_[i] != members.size()) continue;
        auto& features = result.emplace_back();
        for (const std::uint32_t member : members) features.push_back(static_cast<int>(featureOf_[member]));
    }
    return result;
}

Choices Choices::fitted() const {
    Choices result = *this;
    for (std::size_t i = 0; i < chosen_.size(); ++i)
        if (!description_->features[i].printerWide) result.choose(static_cast<int>(i), -1);
    return result;
}

// Does nothing without a conflict. With n features it stops after n + 1 rounds, so choices that
// can't be reconciled still conflict afterwards.
void Choices::resolve(std::span<const int> keep) {
    std::vector<int> first(keep.begin(), keep.end());
    // A feature may find no option beside those that came before it; then it comes first.
    for (std::size_t tries = 0; hasConflict() && tries <= chosen_.size(); ++tries) {
        const std::vector<int> stuck = settle(first);
        first.insert(first.begin(), stuck.begin(), stuck.end());
    }
}

std::vector<int> Choices::settle(std::span<const int> first) {
    const auto& features = description_->features;
    std::vector<int> order;
    const auto add = [&](int feature) {
        if (std::find(order.begin(), order.end(), feature) == order.end()) order.push_back(feature);
    };
    std::for_each(first.begin(), first.end(), add);
    for (int i = 0; i < static_cast<int>(features.size()); ++i) add(i);
    std::stable_partition(order.begin(), order.end(), [&](int feature) {
        return features[static_cast<std::size_t>(feature)].printerWide;
    });

    const std::vector<int> wanted = chosen_;
    std::vector<int> stuck;
    // All are cleared first, so each feature below meets only exclusions and the choices ranked
    // before it.
    for (const int feature : order) choose(feature, -1);
    for (const int feature : order) {
        const Feature& about = features[static_cast<std::size_t>(feature)];
        int option = wanted[static_cast<std::size_t>(feature)];
        if (conflicts(feature, option)) option = about.defaultOption;
        // Entered with the default when the wanted option conflicts. Takes the first free option
        // that isn't hidden; with none, the default stays and the feature is stuck.
        for (int i = 0; conflicts(feature, option) && i < static_cast<int>(about.options.size()); ++i)
            if (!conflicts(feature, i) && !about.options[static_cast<std::size_t>(i)].hidden) option = i;
        if (conflicts(feature, option)) stuck.push_back(feature);
        choose(feature, option);
    }
    return stuck;
}

}  // namespace platform::drivercore
