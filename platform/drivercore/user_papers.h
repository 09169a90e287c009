// Forms that users add to the spooler, as papers of every printer that can take them.
#pragma once

#include <winspool.h>

#include "drivercore/description.h"

namespace platform::drivercore {

/// The printer's description with its users' papers behind its own; itself when there are none.
std::shared_ptr<const Description> withUserPapers(std::shared_ptr<const Description> printers,
                                                  HANDLE printer);

/// The option of another description that a paper is there; -1 when it has gone.
int samePaper(const Feature& papers, const Option& paper);

}  // namespace platform::drivercore
