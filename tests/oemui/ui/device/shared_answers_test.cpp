/*
 * Checks who gets to know an answer that one user has stored for a printer. tell() stores or
 * removes it under kValue and known() reads it, each through as(), which signs the user in and
 * opens the printer anew. An administrator's answer reaches everybody, a plain user's only
 * himself, and the newest that reaches somebody counts.
 */
#include "device/shared_answers.h"

#include "device/name_lists.h"
#include "device_printer.h"
#include "testing/users.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
constexpr WCHAR kValue[] = u"Roll1Name";

struct SharedAnswers : DevicePrinter {
    static platform::User guest(const WCHAR* name) {
        platform::User user = platform::testing::plainUser();
        // The assignment on the right is done first, so the name is also added to the SID and anna
        // and carl are different users.
        user.sid += user.name = name;
        return user;
    }
    /// Does it with the printer as that user opens it to print.
    template <class Work>
    static auto as(const platform::User& user, Work work) {
        platform::testing::signIn(user);
        return work(Printer(kName, PRINTER_ACCESS_USE).get());
    }
    static void tell(const platform::User& user, const WCHAR* text) {
        as(user, [&](HANDLE opened) {
            shareAnswer(opened, kValue, text ? std::optional(valueOf(textAt(text))) : std::nullopt);
        });
    }
    static std::u16string known(const platform::User& user) {
        return as(user, [](HANDLE opened) {
            const auto value = sharedAnswer(opened, kValue);
            return value ? value->text() : u"(nothing)";
        });
    }
    const platform::User administrator{}, anna = guest(u"Anna"), carl = guest(u"Carl");
};

TEST_F(SharedAnswers, EverybodyKnowsTheNewestThatHeCanKnow) {
    // Stored by the cache alone, without sharing; it counts until something is shared.
    as(anna, [](HANDLE opened) { AnswerCache(opened).put(kValue, u"of an earlier version"); });
    EXPECT_EQ(known(anna), u"of an earlier version");
    const auto everybody = [&] { return std::vector{known(administrator), known(anna), known(carl)}; };
    tell(administrator, u"Bond");
    EXPECT_THAT(everybody(), ElementsAre(u"Bond", u"Bond", u"Bond"));
    tell(anna, u"Silk");  // she may not tell the others
    EXPECT_THAT(everybody(), ElementsAre(u"Bond", u"Silk", u"Bond"));
    // The text is the same as before, yet it must count as newer than Anna's own.
    tell(administrator, u"Bond");  // the paper was changed back
    EXPECT_THAT(everybody(), ElementsAre(u"Bond", u"Bond", u"Bond"));
    // Removing is an answer too: it hides the older "Bond" from Carl alone.
    tell(carl, nullptr);
    EXPECT_THAT(everybody(), ElementsAre(u"Bond", u"Bond", u"(nothing)"));
    tell(administrator, nullptr);
    EXPECT_THAT(everybody(), ElementsAre(u"(nothing)", u"(nothing)", u"(nothing)"));
}
}  // namespace
