#include "decor/decor_script.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "base/errors.h"
#include "base/text_file.h"

namespace {

// "P", "T" and the like are the numbers in the names of the scene's objects; "box" is the id of a PBOX line, and
// "entry" that of an IN line. Distances are in hundredths, chances in percent and intervals in seconds.
constexpr KeywordRow kKeywords[] = {
    {"ID", "u"},  // of the section, before its first entry

    // In a definition.
    {"AREA", "uu"},  // unused, the area in which the quest starts
    {"NAME", "s"},
    {"REGION", "s"},
    {"ICON", "s"},
    {"PARENT", "u"},     // the landscape around an interior zone
    {"TOLAND", "uuuu"},  // id, landscape, entry, enabled

    // In a module.
    {"FILE", "s"},
    {"ZFAR", "u"},
    {"DOORANGLE", "u"},   // degrees
    {"AENV", "u"},        // ambience of the entities' sounds
    {"CAM", "uuu"},       // id, C, flag
    {"ALIGHT", "uu"},     // unused, L
    {"LIGHT", "uuu"},     // id, L, unused
    {"SLIGHT", "uu"},     // id, L
    {"IN", "uuu"},        // id, P, unused
    {"PBOX", "uuu"},      // id, P, unused
    {"TODEC", "uuuuu"},   // id, T, entry, open passage, enabled
    {"TOZI", "uuuuu"},    // id, T, zone, entry, enabled
    {"BACK", "uuuu"},     // id, T, entry, enabled
    {"TELEP", "uuuu"},    // id, T, entry, enabled
    {"TRIG", "uuu"},      // id, T, enabled
    {"COLLI", "uuu"},     // id, collision number, enabled
    {"OBJF", "usuu"},     // id, entity, box, enabled
    {"OBJ", "usuu"},      // the same
    {"ACT", "ususu"},     // id, entity, box, program, chance
    {"DOOR", "usuuuuu"},  // id, entity, box, trigger, open, locked, unused

    // A module's sounds. The forms with _E take the others' place on a device without 3D of its own.
    {"ROLLOFF", "u"},  // tenths
    {"SNDDIST", "uu"},
    {"SNDDIST_E", "uu"},
    {"BSND", "uuuuuus"},  // id, box, volume, chance, interval, enabled, file
    {"BSND_E", "uuuuuus"},
    {"BSNDD", "uuuuuusuu"},  // the same, and its own two distances
    {"BSNDD_E", "uuuuuusuu"},
    {"ASND", "uuuuus"},  // id, volume, chance, interval, enabled, file
};
constexpr int kIdRow = 0;

constexpr struct {
    const char* word;
    DecorSectionKind kind;
} kSectionWords[] = {
    {"IN", DecorSectionKind::kStart}, {"LAND", DecorSectionKind::kLandscape}, {"ZINTER", DecorSectionKind::kInterior}};

// What follows "SECTION" on a line that begins with it.
std::optional<std::string_view> SectionWord(std::string_view line) {
    constexpr std::string_view kSection = "SECTION";
    if (line.size() <= kSection.size() || !EqualIgnoringCase(line.substr(0, kSection.size()), kSection) ||
        !IsSpace(line[kSection.size()])) {
        return std::nullopt;
    }
    return TrimmedLeft(line.substr(kSection.size()));
}

// Takes the lines one by one, and says of each whether it fits where it stands.
class CSectionReader {
public:
    explicit CSectionReader(std::vector<DecorSection>& sections) : sections(sections) {}

    bool Read(const std::string& line) {
        if (const auto word = SectionWord(line)) {
            return ReadSectionLine(*word);
        }
        return section && (line.starts_with('[') ? ReadEntryLine(line) : ReadKeywordLine(line));
    }

    bool IsInSection() const { return section != nullptr; }

private:
    bool ReadSectionLine(std::string_view word) {
        const bool wasInSection = IsInSection();
        section = nullptr;
        entry = nullptr;
        for (const auto& known : kSectionWords) {
            if (EqualIgnoringCase(word, known.word)) {
                section = &sections.emplace_back();
                section->kind = known.kind;
                return !wasInSection;
            }
        }
        return wasInSection && EqualIgnoringCase(word, "END");
    }

    // The lines under a bad one belong to no entry, rather than to the one before.
    bool ReadEntryLine(const std::string& line) {
        entry = nullptr;
        char kind[4];
        int32_t number = 0;
        size_t length = 0;
        std::sscanf(line.c_str(), "[ %3[A-Za-z] , %9d ]%zn", kind, &number, &length);
        if (length != line.size() || number < 0) {
            return false;
        }
        if (EqualIgnoringCase(kind, "def")) {
            OpenEntry(section->definitions, number);
        } else if (EqualIgnoringCase(kind, "mod")) {
            OpenEntry(section->modules, number);
        }
        return entry != nullptr;
    }

    void OpenEntry(std::vector<CDecorEntry>& entries, int32_t number) {
        const auto earlier = std::ranges::find(entries, number, &CDecorEntry::Number);
        entry = earlier != entries.end() ? &*earlier : &entries.emplace_back(number);
    }

    bool ReadKeywordLine(const std::string& line) {
        std::optional<KeywordMatch> match = CTextFile::MatchKeyword(kKeywords, line.c_str());
        if (match && match->row == kIdRow) {
            section->id = match->values.Int(0);
            return true;
        }
        if (!match || !entry) {
            return false;
        }
        entry->Add(kKeywords[match->row].keyword, std::move(match->values));
        return true;
    }

    std::vector<DecorSection>& sections;
    DecorSection* section = nullptr;
    CDecorEntry* entry = nullptr;
};

}  // namespace

std::span<const CValues> CDecorEntry::Lines(std::string_view keyword) const {
    const auto found = lines.find(keyword);
    return found == lines.end() ? std::span<const CValues>() : found->second;
}

const CValues* CDecorEntry::FirstLine(std::string_view keyword) const {
    const std::span<const CValues> all = Lines(keyword);
    return all.empty() ? nullptr : &all.front();
}

void CDecorEntry::Add(const char* keyword, CValues values) {
    lines[keyword].push_back(std::move(values));
}

const CDecorEntry& DecorSection::Definition() const {
    static const CDecorEntry kEmpty(1);
    const auto found = std::ranges::find(definitions, 1, &CDecorEntry::Number);
    return found == definitions.end() ? kEmpty : *found;
}

bool CDecorScript::Parse() {
    sections.clear();
    CTextFile file;
    std::string line;
    const bool isThere = file.Open(path.c_str());
    isOfUnknownKind = isThere && (!file.ReadLine(line) || !EqualIgnoringCase(line, "SCRIPT_DECOR"));
    if (!isThere || isOfUnknownKind) {
        return false;
    }
    const auto warn = [&](const char* message) {
        RaiseWarning("%s,\n\n[ligne %u]: %s", path.c_str(), file.lineCounter, message);
    };
    CSectionReader reader(sections);
    while (file.ReadLine(line)) {
        if (!reader.Read(line)) {
            warn("Erreur de syntaxe.");
        }
    }
    if (reader.IsInSection()) {
        warn("Fin de fichier inattendue.");
        return false;
    }
    return true;
}

const DecorSection* CDecorScript::FindSection(DecorSectionKind kind, int32_t id) const {
    const auto found = std::ranges::find_if(
        sections, [=](const DecorSection& section) { return section.kind == kind && section.id == id; });
    return found == sections.end() ? nullptr : &*found;
}
