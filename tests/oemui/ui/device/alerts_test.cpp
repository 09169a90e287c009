/*
 * Checks which alerts a device's answers lead to. A test loads an alert description through
 * DevicePrinter, puts answers into a map keyed by identifier, and compares the results as short
 * lines of severity and text numbers. An error shows as 1, a warning as 2, and an error whose
 * program can be started as 3. The last test takes its answers from a played server; the others
 * put ask() between the alert set and the map. The description has to be loaded before the first
 * evaluation.
 */
#include "device/alerts.h"

#include <map>

#include "device_printer.h"
#include "played_server.h"

using testing::ElementsAre;
using namespace device_tests;

namespace {
struct Alerts : DevicePrinter {
    bool describe(const std::string& alerts) {
        EXPECT_TRUE(load("<alerts_pmloids>" + alerts + "</alerts_pmloids>"));
        return set.load(description.document());
    }
    /// Each line as its severity and texts: "1: 7001 7002".
    static std::vector<std::string> linesOf(const std::vector<AlertResult>& results) {
        std::vector<std::string> lines;
        for (const AlertResult& result : results) {
            std::string line = std::to_string(static_cast<int>(result.severity)) + ":";
            for (const int text : result.texts) line += " " + std::to_string(text);
            lines.push_back(line);
        }
        return lines;
    }
    // The map is read when evaluate asks, so a test can change the answers between two calls of
    // lines(). Every identifier gets one entry, in the order asked, and nullopt where there is no
    // answer. The check with contains comes first because operator[] alone would add an empty
    // answer to the map.
    AskDevice ask() {
        return [this](const std::vector<std::u16string>& identifiers) {
            std::vector<std::optional<DeviceAnswer>> found;
            for (const std::u16string& identifier : identifiers)
                found.push_back(answers.contains(identifier) ? std::optional(answers[identifier])
                                                             : std::nullopt);
            return found;
        };
    }
    std::vector<std::string> lines() { return linesOf(set.evaluate(query, ask())); }

    std::map<std::u16string, DeviceAnswer> answers;
    AlertQuery query{.printerName = kName};
    DeviceAlertSet set;
};

// Bit 0 of 1.1 leads to tray 1 and bit 2 to tray 3: the %d becomes the bit plus one, while the %s
// stays in the identifier. Bit 2 also leads to the pens 5 and 6. The last range has no messages,
// so it adds no line.
constexpr char kTrays[] = R"(
<alerts_pmloid>
  <alerts_pmlname>TRAYS</alerts_pmlname><alerts_oidvalue>1.1</alerts_oidvalue>
  <alerts_msg_list msg_suffix="7000">
    <alerts_msg set_bit="0" alert_msg_strid="7001" severity="warning"/>
    <alerts_msg set_bit="2" alert_msg_strid="7003" severity="error"/>
  </alerts_msg_list>
  <dependent_alerts_pmloids_list>
    <dependent_alerts_pmloids>
      <alerts_dynamic_pmloid>
        <alerts_pmlname>TRAY</alerts_pmlname><alerts_oidvalue>1.1.%d.%s</alerts_oidvalue>
        <alerts_msg_list><alerts_msg set_val="4" alert_msg_strid="7010" severity="error"/></alerts_msg_list>
      </alerts_dynamic_pmloid>
    </dependent_alerts_pmloids>
    <dependent_alerts_pmloids set_bit="2">
      <alerts_range_pmloid range_lo="5" range_hi="6">
        <alerts_pmlname>PEN</alerts_pmlname><alerts_oidvalue>1.2.%d</alerts_oidvalue>
        <alerts_msg_list><alerts_msg set_val="1" alert_msg_strid="7020" severity="warning"/></alerts_msg_list>
      </alerts_range_pmloid>
      <alerts_range_pmloid range_lo="1"><alerts_oidvalue>1.2.%d</alerts_oidvalue></alerts_range_pmloid>
    </dependent_alerts_pmloids>
  </dependent_alerts_pmloids_list>
</alerts_pmloid>)";

TEST_F(Alerts, FollowFromBitsAndNumbers) {
    ASSERT_TRUE(describe(kTrays));
    // The last byte is the lowest, so this is 1 and only bit 0 is set. Tray 3 and pen 6 have
    // answers below, but stay out while bit 2 is clear. The suffix 7000 follows the texts of the
    // bits.
    answers[u"1.1"] = {4, {0, 0b001}};
    answers[u"1.1.1.%s"] = {2, {4, 0, 0, 0}};
    answers[u"1.1.3.%s"] = {2, {4, 0, 0, 0}};
    answers[u"1.2.6"] = {1, {1}};
    EXPECT_THAT(lines(), ElementsAre("2: 7001 7000", "1: 7010"));
    // Bits 0 and 2 share one line, which takes the worse severity: 1, from 7003.
    answers[u"1.1"] = {4, {0, 0b101}};
    EXPECT_THAT(lines(), ElementsAre("1: 7001 7003 7000", "1: 7010", "1: 7010", "2: 7020"));
    answers[u"1.1"] = {4, {0, 0, 0b101}};  // no number has three bytes
    EXPECT_THAT(lines(), ElementsAre());
    answers.clear();
    EXPECT_THAT(lines(), ElementsAre());
}

TEST_F(Alerts, NeedOneDescription) {
    EXPECT_FALSE(describe(""));
    // Closes the element and opens it again, so that the document stays well formed but holds two
    // descriptions.
    EXPECT_FALSE(describe(std::string(kTrays) + "</alerts_pmloids><alerts_pmloids>" + kTrays));
}

TEST_F(Alerts, TellThatOtherPaperIsLoaded) {
    const auto value = [](const std::string& name, const std::string& identifier) {
        return "<alerts_pmloid><alerts_pmlname>" + name + "</alerts_pmlname><alerts_oidvalue>" + identifier +
               "</alerts_oidvalue></alerts_pmloid>";
    };
    ASSERT_TRUE(describe(value("TRAYx-MEDIA-TYPE_LOADED", "1") + value("TRAYx-CUSTOM-MEDIA-WIDTH", "2") +
                         value("TRAYx-CUSTOM-MEDIA-LENGTH", "3")));
    query.medium = u"1000";
    // In tenths of a millimetre: 36 inches are 914.4 mm.
    query.paper = {9144, 20000};              // 36 inches wide
    answers[u"1"] = {2, {0xE8, 3, 0, 0}};     // 1000
    // Lowest byte first, in 720ths of an inch: 0x6540 is 25920, and 25920 / 720 = 36. The length
    // below is 65536, about 23120 tenths of a millimetre, so 20000 fits and 30000 doesn't.
    answers[u"2"] = {2, {0x40, 0x65, 0, 0}};  // 36 inches
    answers[u"3"] = {2, {0, 0, 1, 0}};        // 91
    EXPECT_THAT(lines(), ElementsAre());
    // The first is too long, the second too wide at 42 inches; either way there is one alert.
    for (const POINT& larger : {POINT{9144, 30000}, {10668, 20000}}) {
        query.paper = larger;
        EXPECT_THAT(lines(), ElementsAre("1: 5927"));
    }
    // The text Bond differs from the medium 1000, which adds 5925. The paper is still the 42-inch
    // one from the loop, so 5927 stays. BOND matches below because case doesn't count.
    answers[u"1"] = {4, {1, 21, 'B', 'o', 'n', 'd'}};
    EXPECT_THAT(lines(), ElementsAre("1: 5925", "1: 5927"));
    query.medium = u"BOND";
    EXPECT_THAT(lines(), ElementsAre("1: 5927"));
    answers.clear();  // a printer that doesn't tell is no reason to complain
    EXPECT_THAT(lines(), ElementsAre());
}

TEST_F(Alerts, LinksLeadToTheMakersPrograms) {
    ASSERT_TRUE(describe(R"(
<alerts_pmloid><alerts_oidvalue>1</alerts_oidvalue><alerts_msg_list>
  <alerts_msg set_val="1" alert_msg_strid="7001" severity="error_h"><cmdlineinfo>
    <cl_param param_name="" param_value="pu_exepath"/><cl_param param_name="-p" param_value="printername"/>
    <cl_param param_name="show" param_value=""/></cmdlineinfo></alerts_msg>
  <alerts_msg set_val="1" alert_msg_strid="7002" severity="warning_h"><cmdlineinfo>
    <cl_param param_value="pu_exepath"/><cl_param param_value="strange"/></cmdlineinfo></alerts_msg>
</alerts_msg_list></alerts_pmloid>)"));
    answers[u"1"] = {2, {1, 0, 0, 0}};
    EXPECT_THAT(lines(), ElementsAre("1: 7001", "2: 7002"));  // there is no program
    RegistryKey key;
    RegCreateKeyExW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZV Hestrel", 0, nullptr, 0, KEY_ALL_ACCESS,
                    nullptr, key.receive(), nullptr);
    const WCHAR program[] = u"C:\\colour care.exe";
    // The size is in bytes and includes the closing zero, which belongs to the data of a REG_SZ
    // value.
    RegSetValueExW(key.get(), u"RunCC", 0, REG_SZ, reinterpret_cast<const BYTE*>(program), sizeof program);
    // Only the first becomes a link. The second names the same program, but its list also holds
    // the value "strange", and it stays a plain warning.
    EXPECT_THAT(lines(), ElementsAre("3: 7001", "2: 7002"));
    const auto results = set.evaluate(query, ask());
    // Each part gets its own quotes, since the path and the printer's name contain blanks. Empty
    // names and values leave nothing behind, and "printername" gives way to the name in the query.
    EXPECT_EQ(results[0].commandLine, u"\"C:\\colour care.exe\" \"-p\" \"Test printer\" \"show\"");
}

TEST_F(Alerts, BeginWithThePrinterBeingThere) {
    ASSERT_TRUE(describe(kTrays));
    const ComApartment apartment;
    PlayedServer server;
    // Without ask(), evaluate turns to the server and leaves its results in the query. The server
    // has no answers yet, which gives 6006 in place of the described alerts.
    set.evaluate(query);
    EXPECT_THAT(linesOf(query.results), ElementsAre("1: 6006"));
    // A single byte is a number too. Tray 1 has no answer here, so it adds no line.
    server.answers[u"1.1"] = {4, {1}};
    set.evaluate(query);
    EXPECT_THAT(linesOf(query.results), ElementsAre("2: 7001 7000"));
    query.portClass = 6;  // a file says nothing
    set.evaluate(query);
    EXPECT_THAT(linesOf(query.results), ElementsAre());
}
}  // namespace
