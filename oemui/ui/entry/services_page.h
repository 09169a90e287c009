// The page of services. A library of the printer's brings it: this decides whether there is one and adds it.
#pragma once

#include <prsht.h>
#include <memory>
#include <string>

#include "components/component_library.h"
#include "rules/ui_context.h"

class ServicesPage {
public:
    ~ServicesPage() { tearDown(); }

    /// Whether the driver's description and the printer offer it. Notes the library's name.
    bool BIsServicesPageAvailable(const CZVUiContext& sheet, IPrintOemDriverUI* core);
    /// Loads the library and lets it fill in the record. False when there is none or it fails.
    bool setUp(CZVUiContext& sheet, OEMUIPSPARAM& parameters, IPrintOemDriverUI* core, PROPSHEETPAGEW& page);
    void tearDown();

private:
    std::string libraryName;
    std::unique_ptr<CComponentLibrary> library;
    LPARAM pageData = 0;
};
