#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

// Finds mistakes in a copy of resources/. It runs the copy's scripts in the process's only world, which the
// destructor empties again.
class ContentCheck {
public:
    explicit ContentCheck(std::filesystem::path folder);
    ~ContentCheck();

    void Files();      // the client can read each file
    void Models();     // phones can draw artists' models and pictures
    void Figures();    // artists' figures have an animation for each clip
    void Panels();     // players can tap all buttons, and read their captions
    void Cutscenes();  // players see all that happens in a cutscene
    void Names();      // everything that the content names exists, and so does what the client needs
    void Maps();       // players reach what the tables name. Changes the tables, so it comes last

    // Creates the walk grid of each map, which says where actors can walk, and the way points, unless a designer
    // has set them.
    void WriteGrids();

    using Check = void (ContentCheck::*)();
    // Runs these checks, and returns each mistake once. Errors in the log are mistakes of the content, too. They
    // come first: a table that can't be read explains many of the others.
    std::vector<std::string> Run(const std::vector<Check>& checks = {&ContentCheck::Files, &ContentCheck::Models,
                                                                     &ContentCheck::Figures, &ContentCheck::Panels,
                                                                     &ContentCheck::Cutscenes,
                                                                     &ContentCheck::Names, &ContentCheck::Maps});

private:
    const std::filesystem::path folder_;
    std::vector<std::string> errors_;            // from the log
    std::map<std::string, std::string> advice_;  // for lines of the log with these endings
    std::vector<std::string> mistakes_;
};
