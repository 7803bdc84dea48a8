/*
 * Fills the skill display containers of the database from four XML files, both at wake-up and
 * whenever `loadDatas` is called. A routine goes through a table that pairs each path with the
 * function that reads it, and each of these functions empties its container before filling it, so
 * that loading again doesn't double the records.
 */
#include "script/gamedb/game_db_mgr.h"

#include "core/core_entry.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "script/gamedb/custom_xml.h"

void VRN_GameDBMgr::OnWake() { Run(loadFiles(0)); }

void VRN_GameDBMgr::loadDatas(float timeScal) { Run(loadFiles(timeScal)); }

// `timeScal` only appears in the log; the time scale is set to 1 whatever its value.
engine::Routine VRN_GameDBMgr::loadFiles(float timeScal) {
    struct File {
        const char* path;
        void (*read)(VRN_GameDBMgr&, XmlNode, const char*);
    };
    // The lambdas capture nothing, so they convert to plain function pointers. Being written
    // inside a member function, they may access the private containers.
    static constexpr File kFiles[] = {
        {"Data/skill/SkillClassDisplayDesc",
         [](VRN_GameDBMgr& db, XmlNode root, const char* path) {
             db.m_SkillClassDisplayDescMap.clear();
             ReadSkillDisplays(root, path, db.m_SkillClassDisplayDescMap);
         }},
        {"Data/skill/ComposeSkillDesc",
         [](VRN_GameDBMgr& db, XmlNode root, const char* path) {
             db.m_composeSkillDescList.clear();
             ReadComposeSkills(root, path, db.m_composeSkillDescList);
         }},
        {"Data/skill/ChangeSkillDesc",
         [](VRN_GameDBMgr& db, XmlNode root, const char* path) {
             db.m_changeSkillDescList.clear();
             ReadChangeSkills(root, path, db.m_changeSkillDescList);
         }},
        {"Data/skill/SkillBehitDisplayDesc",
         [](VRN_GameDBMgr& db, XmlNode root, const char* path) {
             db.m_skillBehitDisplayMap.clear();
             ReadSkillBehits(root, path, db.m_skillBehitDisplayMap);
         }},
    };

    LogMgr::ConsoleLog(
        "------------------------------------加载XML    开始------------------------------------------------------"
        "-------------------------timeScal:" +
        engine::ToText(timeScal));
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    const double beginTime = engine::Clock::RealTime();
    for (const File& file : kFiles) {
        // Each file needs a new object: `OpenXml` keeps the previous document when it fails, and
        // the next reader would then get the wrong file's entries.
        CustomXML xml;
        const bool opened = xml.OpenXml(file.path, true);
        file.read(*this, xml.ReadAll(), file.path);
        // Only a file that failed to open costs a frame. The others are read one after another
        // without a pause.
        if (opened) continue;
        LogMgr::ConsoleLog(std::string("open xml faild! ") + file.path);
        co_await engine::NextFrame();
    }
    LogMgr::ConsoleLog("------------------------------------加载XML结束---------------------------------------:" +
                       engine::ToText(float(engine::Clock::RealTime() - beginTime)));
}
