/*
 * Looks up the system's own phrases by their English wording and answers them in the language of
 * the user interface. The table is constant, so lookups share no state and need no lock. The
 * second systemText() translates first and fills in the values afterwards, which lets a
 * translation put its placeholders in another order.
 */
#include "kernel/system_texts.h"

#include "kernel/text.h"

namespace platform {
namespace {

// One phrase in each language. A further language needs a field here, a text in every row and a
// case in systemText().
struct SystemText {
    LPCWSTR english, german, hebrew;
};
// clang-format off
constexpr SystemText kTexts[] = {
    // buttons
    {u"OK", u"OK", u"אישור"},
    {u"Cancel", u"Abbrechen", u"ביטול"},
    {u"&Apply", u"&Übernehmen", u"ה&חל"},
    {u"Close", u"Schließen", u"סגור"},
    {u"&Abort", u"&Abbrechen", u"&בטל"},
    {u"&Retry", u"&Wiederholen", u"&נסה שוב"},
    {u"&Ignore", u"&Ignorieren", u"ה&תעלם"},
    {u"&Yes", u"&Ja", u"&כן"},
    {u"&No", u"&Nein", u"&לא"},
    {u"&Undo changes", u"Änderungen &zurücknehmen", u"&בטל שינויים"},
    {u"A&bout...", u"&Info...", u"&אודות..."},
    // sheets and their pages
    {u"%1 Printing Preferences", u"Druckeinstellungen von %1", u"העדפות הדפסה של %1"},
    {u"%1 Properties", u"Eigenschaften von %1", u"מאפיינים של %1"},
    {u"Device Settings", u"Geräteeinstellungen", u"הגדרות התקן"},
    {u"Settings", u"Einstellungen", u"הגדרות"},
    {u"Advanced", u"Erweitert", u"מתקדם"},
    {u"Options", u"Optionen", u"אפשרויות"},
    // option trees
    {u"Yes", u"Ja", u"כן"},
    {u"No", u"Nein", u"לא"},
    {u"Copies and size", u"Exemplare und Größe", u"עותקים וגודל"},
    {u"Copies", u"Exemplare", u"עותקים"},
    {u"C&ollated", u"&Sortiert", u"מ&סודרים"},
    {u"collated", u"sortiert", u"מסודרים"},
    {u"Scaling", u"Skalierung", u"שינוי גודל"},
    {u"Form to tray assignment", u"Papier in den Fächern", u"הנייר במגשים"},
    {u"Not available", u"Nicht verfügbar", u"לא זמין"},
    {u"Fonts in the printer", u"Schriften im Drucker", u"גופנים במדפסת"},
    {u"%1: enter a number from %2 to %3.", u"%1: Geben Sie eine Zahl von %2 bis %3 ein.", u"%1: הקלד מספר מ-%2 עד %3."},
    // messages
    {u"Error", u"Fehler", u"שגיאה"},
    {u"Help", u"Hilfe", u"עזרה"},
    {u"The settings of this printer can't be stored.", u"Die Einstellungen dieses Druckers können nicht gespeichert werden.", u"לא ניתן לשמור את הגדרות המדפסת."},
    {u"The fonts can't be stored.", u"Die Schriften können nicht gespeichert werden.", u"לא ניתן לשמור את הגופנים."},
    {u"These choices exclude each other:", u"Diese Einstellungen schließen einander aus:", u"אפשרויות אלה אינן יכולות להיבחר יחד:"},
    {u"If you go on, this is chosen instead:", u"Wenn Sie fortfahren, gilt stattdessen:", u"אם תמשיך, ייבחר במקומן:"},
    {u"the printer's help", u"der Hilfe des Druckers", u"העזרה של המדפסת"},
    {u"Topic %1 of %2.", u"Thema %1 aus %2.", u"נושא %1 מתוך %2."},
    {u"The first page of %1.", u"Die erste Seite aus %1.", u"העמוד הראשון של %1."},
    {u"Program start", u"Programmstart", u"הפעלת תוכנית"},
    {u"Another program would open now, which isn't on this machine:", u"Jetzt würde sich ein anderes Programm öffnen, das es auf diesem Rechner nicht gibt:", u"כעת הייתה נפתחת תוכנית אחרת, שאינה נמצאת במחשב זה:"},
};
// clang-format on

}  // namespace

// Searches the table from the top. The answer is either a literal from the table or the caller's
// own pointer, so it lives at least as long as the argument does; null finds no row and comes back
// as null.
LPCWSTR systemText(LPCWSTR english) {
    for (const SystemText& text : kTexts) {
        // Compares the characters, not the pointers. Case and ampersands count: "&Yes" for a
        // button and "Yes" for an option tree are separate rows.
        if (viewOf(text.english) != viewOf(english)) continue;
        // Only the primary language decides, so Austrian and Swiss German get the German text too.
        switch (PRIMARYLANGID(GetUserDefaultUILanguage())) {
            case LANG_GERMAN:
                return text.german;
            case LANG_HEBREW:
                return text.hebrew;
            default:
                return text.english;
        }
    }
    return english;
}

std::u16string systemText(LPCWSTR english, std::initializer_list<std::u16string_view> values) {
    std::u16string result;
    for (std::u16string_view rest = viewOf(systemText(english)); !rest.empty();) {
        // "%1" gives place 0 and "%3" place 2. A character below '1', as in "%0" or "%%", wraps
        // round to a huge number and so counts as no placeholder, like a lone '%' at the end.
        const std::size_t place =
            rest[0] == u'%' && rest.size() > 1 ? std::size_t(rest[1] - u'1') : values.size();
        // Values are appended to the result and not searched again, so a "%2" inside a value stays
        // as it is.
        result += place < values.size() ? values.begin()[place] : rest.substr(0, 1);
        // A placeholder is skipped with both its characters, anything else one character at a
        // time. With one value, "%2" therefore stays in the text.
        rest.remove_prefix(place < values.size() ? 2 : 1);
    }
    return result;
}

bool readsRightToLeft() {
    const WORD language = PRIMARYLANGID(GetUserDefaultUILanguage());
    return language == LANG_ARABIC || language == LANG_HEBREW;
}

}  // namespace platform
