#include <cpuid.h>
#include <x86intrin.h>

#include <cstring>
#include <optional>

#include "platform/crt.h"
#include "platform/testing.h"

namespace {

constexpr uint32_t kFeatureLeaf = 1;
constexpr uint32_t kExtendedFeatureLeaf = 0x80000001;
constexpr uint32_t kTimeStampBit = 1u << 4;

std::optional<plat::test::CpuDescription>& Described() {
    static auto& description = *new std::optional<plat::test::CpuDescription>;
    return description;
}

void DescribedLeaf(const plat::test::CpuDescription& cpu, uint32_t leaf, uint32_t registers[4]) {
    memset(registers, 0, 4 * sizeof *registers);
    if (leaf == 0) {
        char vendor[12] = {};
        cpu.vendor.copy(vendor, sizeof vendor);
        registers[0] = 1;
        memcpy(&registers[1], vendor, 4);
        memcpy(&registers[3], vendor + 4, 4);
        memcpy(&registers[2], vendor + 8, 4);
    } else if (leaf == kFeatureLeaf) {
        registers[0] = cpu.signature;
        registers[3] = cpu.features;
    } else if (leaf == kExtendedFeatureLeaf) {
        registers[3] = cpu.extendedFeatures;
    }
}

}  // namespace

bool plat::HasCpuid() {
    return !Described() || Described()->cpuid;
}

void plat::Cpuid(uint32_t leaf, uint32_t registers[4]) {
    if (Described()) {
        DescribedLeaf(*Described(), leaf, registers);
        return;
    }
    __cpuid_count(leaf, 0, registers[0], registers[1], registers[2], registers[3]);
    if (leaf == kFeatureLeaf || leaf == kExtendedFeatureLeaf) {
        registers[3] &= ~kTimeStampBit;
    }
}

uint64_t plat::ReadTsc() {
    return Described() && Described()->timeStamp ? Described()->timeStamp() : __rdtsc();
}

bool plat::SseProbe() {
    // Every processor of this machine's kind has it.
    return !Described() || Described()->sse;
}

void plat::test::SetCpu(CpuDescription cpu) {
    Described() = std::move(cpu);
}
