/*
 * Checks the editing and reading of XML through CustomXML and the physics scene reader
 * CustomXmlData, using files written into a test folder. An object first opens a document. Nodes
 * are then made, inserted and removed through it, and SaveXml puts the result on disk, where the
 * test compares it text for text. The static CreateXml and RemoveAll take a file path and need no
 * object.
 */
#include "script/gamedb/custom_xml.h"

#include <pugixml.hpp>

#include "core/common_tools.h"
#include "engine/services/files.h"
#include "engine/services/paths.h"
#include "kit/client.h"

namespace {

struct XmlFiles : Client {
    void SetUp() override {
        CommonTools::textEncode = false;
        Client::SetUp();
        engine::Paths().applicationData = Folder();
    }
};

TEST_F(XmlFiles, OfToolsAreCreatedAndChanged) {
    std::filesystem::create_directories(Folder() / "Resources");
    const std::string file = Folder() / "Resources/map.xml";
    EXPECT_TRUE(CustomXML::CreateXml(file));
    CustomXML xml;
    xml.OpenXmlInEditor("map");
    // Id 3 occurs twice in a row, so the removal below has to take out both neighbours and still
    // keep 5. Stopping at the first match would leave a 3 in the saved text.
    for (const int id : {1, 3, 3, 5}) {
        const XmlNode made = xml.GetEmptyElement("e");
        pugi::xml_node(made.Raw()).append_attribute("id") = id;
        const XmlNode parent = xml.InsertElement(made);
        xml.InsertElement(parent, xml.GetEmptyElement("part"));
    }
    xml.RemoveElementsByAttrib("id", "3");
    xml.SaveXml();
    EXPECT_FALSE(CustomXML::CreateXml(file)) << "an existing file is kept";
    EXPECT_EQ(engine::ReadFile(file), R"(<?xml version="1.0" encoding="utf-8" standalone="yes"?>
<root>
  <e id="1">
    <part />
  </e>
  <e id="5">
    <part />
  </e>
</root>
)");
    EXPECT_TRUE(CustomXML::RemoveAll(file));
    xml.OpenXmlInEditor("map");
    EXPECT_EQ(xml.ReadAll().ChildCount(), 0);
    EXPECT_FALSE(CustomXML::RemoveAll(file + "x"));
    EXPECT_THROW(CustomXML().SaveXml(), FormatError);
}

TEST_F(XmlFiles, DescribePhysicsScenes) {
    ShipFile("scene.xml", R"(<NXUSTREAM2><NxuPhysicsCollection><NxSceneDesc>
        <NxActorDesc id="box"><mass unit="kg">2<!-- guessed -->5</mass></NxActorDesc>
        <NxActorDesc id="ball"/><NxD6JointDesc/></NxSceneDesc></NxuPhysicsCollection></NXUSTREAM2>)");
    CustomXmlData data;
    EXPECT_FALSE(data.ReadSceneDesc());
    data.OpenXmlInEditor("/scene");
    const auto actors = data.ReadActorDescs();
    ASSERT_EQ(actors.size(), 2u);
    EXPECT_EQ(data.ReadJointDescs().size(), 1u);
    // An XML comment splits the text into "2" and "5", and both pieces have to be joined to give
    // 25.
    EXPECT_EQ(CustomXmlData::GetChildNodeInnerText(actors[0], "mass"), "25");
    EXPECT_EQ(CustomXmlData::GetChildNodeInnerText(actors[1], "mass"), std::nullopt);
    EXPECT_EQ(CustomXmlData::GetChildElementAttribValue(actors[0], "mass", "unit"), "kg");
    const XmlNode scene = data.ReadSceneDesc();
    EXPECT_EQ(CustomXmlData::GetChildNodeByNameAndAttrib(scene, "NxActorDesc", "id", "ball"), actors[1]);
    for (const char* value : {"cone", static_cast<const char*>(nullptr)})
        EXPECT_FALSE(CustomXmlData::GetChildNodeByNameAndAttrib(scene, "NxActorDesc", "id", value));
}

TEST_F(XmlFiles, ThatAreFaultyAreReportedWithTheirLine) {
    ShipFile("Data/bad.xml", "<root>\n<e>\n</root>");
    ExpectErrors(1);
    EXPECT_FALSE(CustomXML().OpenXml("Data/bad", true));
    EXPECT_TRUE(std::ranges::any_of(log, [](const auto& line) {
        return line.text.starts_with("error!  load XML   path:Data/bad") && line.text.ends_with(" at line 3");
    })) << log.back().text;
}

}  // namespace
