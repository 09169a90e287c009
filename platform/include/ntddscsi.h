// Commands passed through to a SCSI device.
#pragma once

#include <windef.h>

inline constexpr DWORD IOCTL_SCSI_PASS_THROUGH_DIRECT = 0x4D014;
inline constexpr UCHAR SCSI_IOCTL_DATA_IN = 1;

struct SCSI_PASS_THROUGH_DIRECT {
    USHORT Length;
    UCHAR ScsiStatus;
    UCHAR PathId;
    UCHAR TargetId;
    UCHAR Lun;
    UCHAR CdbLength;
    UCHAR SenseInfoLength;
    UCHAR DataIn;
    ULONG DataTransferLength;
    ULONG TimeOutValue;  // seconds
    PVOID DataBuffer;
    ULONG SenseInfoOffset;
    UCHAR Cdb[16];
};
