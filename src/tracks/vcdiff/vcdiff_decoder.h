// Applies a delta in the format VCDIFF (RFC 3284) to a source file. The caller repeats `VcdiffDecoder_Step` and does what the returned status asks for.
#pragma once
#include "core/types.h"
#include <array>
#include <cstddef>
#include <span>

enum Xd3Status : i32 {
    XD3_OK = 0,  // returned by `VcdiffDecoder_Configure`, not by `VcdiffDecoder_Step`
    XD3_NO_MEMORY = 12,

    XD3_INPUT = -17703,      // supply more input, or call `VcdiffDecoder_IsComplete` at the delta's end
    XD3_OUTPUT = -17704,     // a part of the target is ready in `output`
    XD3_GETSRCBLK = -17705,  // load the block `requestedBlock` of the source
    XD3_GOTHEADER = -17706,  // the first window's header has been read; the caller only has to step on
    XD3_WINSTART = -17707,   // a later window's header has been read; the caller only has to step on
    XD3_WINFINISH = -17708,  // `windowIndicator` still shows whether the window had a checksum
    XD3_TOOFARBACK = -17709,
    XD3_INTERNAL = -17710,  // XD3_NO_MEMORY and all values after XD3_WINFINISH are failures; `message` has the reason
    XD3_INVALID = -17711,
    XD3_INVALID_INPUT = -17712,
    XD3_NOSECOND = -17713,
    XD3_UNIMPLEMENTED = -17714,
};

enum class VcdiffState : u32 {
    Magic,
    HeaderIndicator,
    SecondaryId,
    CodeTableLength,
    NearSize,
    SameSize,
    CodeTableData,
    AppHeaderLength,
    AppHeader,
    WindowIndicator,
    CopyLength,
    CopyOffset,
    DeltaLength,
    TargetLength,
    DeltaIndicator,
    DataLength,
    InstructionLength,
    AddressLength,
    Checksum,
    DataSection,
    InstructionSection,
    AddressSection,
    Emit,
    WindowFinished,
    Failed  // further steps fail; release the decoder
};

enum : u8 { VCD_SOURCE = 1, VCD_TARGET = 2, VCD_ADLER32 = 4 };          // bits of `windowIndicator`
enum : u8 { VCD_SECONDARY = 1, VCD_CODETABLE = 2, VCD_APPHEADER = 4 };  // bits of `headerIndicator`
enum : u32 {                                                            // bits of `VcdiffDecoder::flags`
    XD3_SEC_DJW = 0x20,
    XD3_SEC_FGK = 0x40,
    XD3_SEC_LZMA = 0x1000000,
    XD3_SEC_TYPE = XD3_SEC_DJW | XD3_SEC_FGK | XD3_SEC_LZMA,
    XD3_SEC_NOSECTION = 0x80 | 0x100 | 0x200
};

constexpr u64 VcdiffNoBlock = ~u64{0};
constexpr u64 VcdiffMaxWindow = u64{64} << 20;

using VcdiffAllocate = void* (*)(void* opaque, std::size_t count, std::size_t size);  // null: not enough memory
using VcdiffFree = void (*)(void* opaque, void* memory);

struct VcdiffDecoderConfig {
    VcdiffAllocate allocate = nullptr;  // null: `Vcdiff_DefaultAlloc`, which refuses very large pieces
    VcdiffFree free = nullptr;
    void* opaque = nullptr;
    u32 flags = 0;
};

// The file from which a delta copies, one block at a time.
struct VcdiffSource {
    u64 blockSize = 0;

    // The block that the caller has loaded for XD3_GETSRCBLK.
    u64 block = VcdiffNoBlock;
    u64 blockBytes = 0;
    const u8* bytes = nullptr;

    // Set by the decoder; the caller needs `requestedBlock`.
    u32 shift = 0;
    u64 mask = 0;
    u64 copyBlock = 0;   // block in which the copy window starts: the part of the source from which the current window copies
    u64 copyOffset = 0;  // offset in `copyBlock` at which the copy window starts
    u64 requestedBlock = 0;
};

struct VcdiffBuffer {
    u8* bytes = nullptr;
    u64 capacity = 0;
};

struct VcdiffSection {
    u64 size = 0;           // the section's size in the delta, in bytes
    u64 gatheredBytes = 0;  // bytes of `size` that have arrived
    const u8* cursor = nullptr;
    const u8* end = nullptr;
    bool isExpanded = false;  // true: `cursor` and `end` point into `expanded`
    VcdiffBuffer gathered;    // copy of the section, made unless the input holds all of the window's remaining sections
    VcdiffBuffer expanded;
    void* secondary = nullptr;  // state of the coder that expands the section; null: not created yet
};
enum VcdiffSectionKind { VcdiffData, VcdiffInstructions, VcdiffAddresses, VcdiffSectionKinds };

// a copy's type is VcdiffCopy plus its address mode (0 to 8), the way in which the copy's address is sent
enum VcdiffInstructionType : u8 { VcdiffNoop, VcdiffAdd, VcdiffRun, VcdiffCopy };
struct VcdiffCode {
    u8 type1, size1, type2, size2;
};
using VcdiffCodeTable = std::array<VcdiffCode, 256>;

struct VcdiffHalfInstruction {
    u8 type = VcdiffNoop;
    u64 size = 0;     // bytes still to write
    u64 address = 0;  // for a copy: where to read, counted like `VcdiffDecoder::position`
};

constexpr u64 VcdiffNearSize = 4;
constexpr u64 VcdiffSameSize = 3;
struct VcdiffAddressCache {
    std::array<u64, VcdiffNearSize> near;
    std::array<u64, VcdiffSameSize * 256> same;
    u64 slot;
};

struct VcdiffSecondaryCoder;

struct VcdiffDecoder {
    // For XD3_INPUT the caller sets `input` and `inputCount`, and keeps the bytes until the next XD3_INPUT.
    const u8* input = nullptr;
    u64 inputCount = 0;

    // Set with XD3_OUTPUT, valid until the next step.
    const u8* output = nullptr;
    u64 outputCount = 0;

    const char* message = nullptr;  // static text that explains the last failure or request
    u32 flags = 0;
    VcdiffAllocate allocate = nullptr;
    VcdiffFree free = nullptr;
    void* opaque = nullptr;
    VcdiffSource* source = nullptr;
    VcdiffState state = VcdiffState::Magic;

    // The delta's header, which comes before the first window.
    u8 headerIndicator = 0;
    u8 secondaryId = 0;
    const VcdiffSecondaryCoder* secondaryCoder = nullptr;
    u64 appHeaderLength = 0;
    u64 appHeaderRead = 0;

    // The part of a number that has arrived so far.
    u64 integer = 0;
    u32 field = 0;
    u32 fieldBytes = 0;

    // The current window: the part of the target that is being decoded.
    u8 windowIndicator = 0;
    u8 deltaIndicator = 0;
    u32 checksum = 0;
    u64 copyLength = 0;
    u64 copyOffset = 0;
    u64 deltaLength = 0;
    u64 targetLength = 0;
    u64 maxPosition = 0;
    u64 windowNumber = 0;
    u64 windowStart = 0;
    u64 sectionBytesRead = 0;
    std::array<VcdiffSection, VcdiffSectionKinds> sections;

    // The window's instructions, and what they have written so far.
    const VcdiffCodeTable* codeTable = nullptr;
    VcdiffAddressCache addresses = {};
    VcdiffHalfInstruction first, second;
    u64 position = 0;  // where the next instruction writes, counted through the copy window and then the target window
    VcdiffBuffer target;
    u64 produced = 0;  // bytes of the target window that have been written
};

Xd3Status VcdiffDecoder_Configure(VcdiffDecoder& decoder, const VcdiffDecoderConfig& config = {});
// rounds `blockSize` up to a power of two; the source must live as long as the decoder uses it
void VcdiffDecoder_AttachSource(VcdiffDecoder& decoder, VcdiffSource& source);
Xd3Status VcdiffDecoder_Step(VcdiffDecoder& decoder);
bool VcdiffDecoder_IsComplete(const VcdiffDecoder& decoder);  // call at the delta's end; false: truncated
void VcdiffDecoder_Release(VcdiffDecoder& decoder);
const char* VcdiffDecoder_StatusName(i32 status);  // null for XD3_OK, XD3_NO_MEMORY and unknown numbers

void* Vcdiff_DefaultAlloc(void* opaque, std::size_t count, std::size_t size);
void Vcdiff_DefaultFree(void* opaque, void* memory);
