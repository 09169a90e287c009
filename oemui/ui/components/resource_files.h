// Files that exist in several languages: those packed in a cabinet beside the driver, which are taken out for
// the user's language when the option trees are built, and the help files.
#pragma once

#include <prcomoem.h>
#include <optional>
#include <string>

/// Two letters; "EN" for a language without files of its own.
const WCHAR* languageCode(LANGID language);

/// The name that a template of pieces, "a_b_c", stands for: its first piece, the language's code, its third.
std::u16string nameFromTemplate(std::u16string_view pattern, LANGID language);

/// The user's copy of a file of the cabinet, made or renewed when it must be; the English one when there is
/// none in the user's language.
std::optional<std::u16string> extractResourceFile(HANDLE printer, std::u16string_view cabinet,
                                                  std::u16string_view nameTemplate);

/// Has the sheet's own file ready. The alternative one is the third that the driver names.
void refreshResourceFile(DWORD sheet, OEMCUIPPARAM* core, bool alternative);
/// The same for dialogs that open without a sheet.
void refreshResourceFile(HANDLE printer, IPrintCoreHelper* core);

enum class HelpFile { PopUps, Old };
/// Nothing when the component that names the help files isn't the driver's.
std::optional<std::u16string> helpFilePath(HANDLE printer, HelpFile kind);
std::optional<std::u16string> temporaryPath(std::u16string_view fileName);
