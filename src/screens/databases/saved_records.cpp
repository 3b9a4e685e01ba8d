// Keys are written padded, and read without the blanks.
#include "screens/databases/saved_records.h"

#include "adventure/bj_info.h"
#include "base/save_archive.h"

namespace {

constexpr uint32_t kPagesPerFiche = 500;  // in the ids of pending pages

void BeginRecord(const char* classKey, const char* className) {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString(classKey, className);
}

void BeginFiche(const char* classKey, const char* className, const CBDFiche& fiche) {
    BeginRecord(classKey, className);
    CSaveArchive::WriteInt("ID    ", fiche.id);
    CSaveArchive::WriteBool("Active", fiche.active);
}

bool EndWithState(const BlocState& state) {
    CSaveArchive::WriteBool("Active", state.active);
    if (state.entry) {
        state.entry->Save();
    }
    return CSaveArchive::EndBlock();
}

}  // namespace

bool SaveDocFiche(const CBDFiche& fiche) {
    BeginFiche("Class", kDocFicheClass, fiche);
    for (const CBDPage& page : fiche.pages) {
        BeginRecord("Class", "CBDPage");
        CSaveArchive::WriteUInt("ID   ", static_cast<uint32_t>(page.number));
        CSaveArchive::WriteBool("Vue  ", page.viewed);
        CSaveArchive::EndBlock();
    }
    return CSaveArchive::EndBlock();
}

bool SaveGameFiche(const CBDFiche& fiche) {
    BeginFiche("Class ", kGameFicheClass, fiche);
    for (const CBDPage& page : fiche.pages) {
        BeginRecord("Class", "CBDPageBaseJeu");
        CSaveArchive::WriteUInt("ID ", static_cast<uint32_t>(page.number));
        CSaveArchive::WriteBool("Vue", page.viewed);
        for (const CBDBlocTexte& block : page.texts) {
            BeginRecord("Class ", "CBDBlocTexte");
            CSaveArchive::WriteUInt("ID    ", static_cast<uint32_t>(block.id));
            EndWithState(block.state);
        }
        CSaveArchive::EndBlock();
    }
    return CSaveArchive::EndBlock();
}

bool SavePendingPage(const CPageInfos& state) {
    const uint32_t id = static_cast<uint32_t>(state.fiche) * kPagesPerFiche + static_cast<uint32_t>(state.page);
    BeginRecord("Class", kPendingPageClass);
    CSaveArchive::WriteUInt("ID   ", id);
    CSaveArchive::WriteInt("Fiche", state.fiche);
    CSaveArchive::WriteInt("Page ", state.page);
    CSaveArchive::WriteInt("Type ", static_cast<int32_t>(id));
    CSaveArchive::WriteBool("Vue  ", state.viewed);
    return CSaveArchive::EndBlock();
}

bool SavePendingBlock(int32_t blockId, const BlocState& state) {
    BeginRecord("Class", kPendingBlockClass);
    CSaveArchive::WriteUInt("ID   ", static_cast<uint32_t>(blockId));
    return EndWithState(state);
}
