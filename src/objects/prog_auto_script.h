// The reader of automaton programs (".prg"): one instruction a line, see ProgOp.
//
//     SCRIPT_PROG_AUTO
//     LABEL "again"
//     GOTOBOX 4 0
//     SYNCTIME 2
//     LOOP "again" 0
//     END
#pragma once

#include <memory>
#include <string>

class CAutoProg;
class CEntite;
class CObjMan;

class ProgAutoScript {
public:
    // The folder ends with its separator; the name has no extension.
    ProgAutoScript(const std::string& folder, const std::string& name) : path(folder + name + ".prg"), name(name) {}

    // Null, after a warning, when the file is missing. Whatever is wrong inside it is fatal.
    std::unique_ptr<CAutoProg> Parse(CObjMan& objMan, CEntite& entity) const;

private:
    std::string path;
    std::string name;
};
