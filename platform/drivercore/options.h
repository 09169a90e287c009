// Which options of a printer are chosen, and which would conflict with the other choices.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "drivercore/description.h"

namespace platform::drivercore {

class Choices {
public:
    /// Every feature at its default.
    explicit Choices(std::shared_ptr<const Description> description);

    const Description& description() const { return *description_; }
    const std::shared_ptr<const Description>& sharedDescription() const { return description_; }
    int chosen(int feature) const { return chosen_[static_cast<std::size_t>(feature)]; }
    const Option& chosenOption(int feature) const;

    /// Ignores an option that the feature doesn't have. Costs as much as the constraints of the two options.
    void choose(int feature, int option);

    /// The printer doesn't have the option now, whatever else is chosen.
    void exclude(int feature, int option);

    /// Whether the option can't be had together with what is chosen for the other features.
    bool conflicts(int feature, int option) const;
    bool hasConflict() const;
    /// What the printer is fitted with, and nothing chosen for a document.
    Choices fitted() const;
    /// What excludes each other now, as the features whose choices do: one entry for each such combination. A
    /// feature by itself has an option that the printer hasn't.
    std::vector<std::vector<int>> clashes() const;

    /// Changes what must be changed for nothing to conflict. What the printer is fitted with stays before
    /// what a document asks for; of either, the features named here go first, then the others in the
    /// description's order.
    void resolve(std::span<const int> keep = {});

    /// Called for each option whose answer of conflicts() changes from now on.
    using Watcher = std::function<void(int feature, int option, bool conflicts)>;
    void watch(Watcher watcher) { watcher_.call = std::move(watcher); }

private:
    /// In the order of resolve(); the features that no option was left for, and which now conflict.
    std::vector<int> settle(std::span<const int> first);
    bool isChosen(std::uint32_t option) const;
    void count(std::uint32_t option, int difference);
    void block(std::uint32_t option, int difference);

    std::shared_ptr<const Description> description_;
    std::vector<int> chosen_;               // by feature; -1 while a resolution hasn't come to it
    std::vector<std::uint8_t> chosenIn_;    // by combination: how many of its options are chosen
    std::vector<std::uint32_t> blockedBy_;  // by option: combinations that only it would complete
    std::vector<std::uint32_t> featureOf_;  // by option
    std::vector<std::uint32_t> missing_;    // options, see exclude()
    /// Whoever watches these choices doesn't watch copies of them.
    struct Watched {
        Watcher call;
        Watched() = default;
        Watched(const Watched&) {}
        Watched& operator=(const Watched&) { return *this; }
    } watcher_;
};

}  // namespace platform::drivercore
