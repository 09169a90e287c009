// The three ways in which a document gets to the printer. The job name is the one under which the spooler
// lets its bytes be read. True: printed, or cancelled on the way.
#pragma once

#include "datatypes.h"
#include "processor_record.h"

bool PrintRawJob(ProcessorRecord& record, const WCHAR* jobName, FormFeed formFeed);
bool PrintTextJob(ProcessorRecord& record, const WCHAR* jobName);
bool PrintEmfJob(ProcessorRecord& record, const WCHAR* jobName);
