/*
 * Checks how campaign documents are repaired, replaced and given spawn zones. The first test reads
 * a damaged JSON text, clones the result and compares each repaired value. The second turns a
 * preset with a campaign of another schema version into a new default campaign. The third changes
 * a group's team through the reinforcement editor, which reaches the test's own document through a
 * small provider, and follows which zone the group gets.
 */
using Vantrel.Core;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignDocumentTests
{
    [Fact]
    public void A_damaged_campaign_is_repaired_and_keeps_what_is_sound()
    {
        // The faults include counts and enum numbers out of range, a null list, an id shared by
        // two places and an id shared by a group and a stage.
        const string damaged = """
            {
              "schemaVersion": 4, "campaignId": "campaign-1",
              "reinforcements": [{ "groupId": "twice", "vehicles": [{ "vehicleGuid": "is3", "count": -3 }, { "vehicleGuid": "is3", "count": 2000000000 }] }],
              "sceneObjects": [
                { "objectId": "place", "objectType": 1, "data": { "displayName": "First", "areaShape": 4, "radius": 0.5 } },
                { "objectId": "gone", "objectType": 7 },
                { "objectId": "place", "objectType": 2, "data": { "displayName": "Second", "scale": { "x": 0, "y": 0, "z": 1 } } }
              ],
              "stages": [{
                "stageId": "twice",
                "data": { "completionType": 9, "objective": { "objectiveType": 9, "targetId": "nowhere" } },
                "startActions": [{ "data": { "actionType": 5 } }, { "data": { "actionType": 1, "message": "Go" } }], "completedActions": null
              }]
            }
            """;
        CampaignDocument document = CampaignDocumentUtility.Clone(RecordJson.Read<CampaignDocument>(damaged));

        CampaignForceGroupDefinition group = Assert.Single(document.reinforcements);
        // A count of -3 rises to 1 and 2000000000 drops to MaxVehicles. The two entries for the
        // same vehicle stay apart.
        Assert.Equal([1, CampaignDocumentUtility.MaxVehicles], group.vehicles.Select(static vehicle => vehicle.count));
        // The place with object type 7 is dropped, and the others keep their order.
        Assert.Equal(["First", "Second"], document.sceneObjects.Select(static place => place.data.displayName));
        // Shape 4 becomes Box, the radius 0.5 is raised to 1, and the scale that the text leaves
        // out becomes One.
        Assert.Equal((CampaignAreaShape.Box, 1, SerializeVector3.One), (document.sceneObjects[0].data.areaShape, document.sceneObjects[0].data.radius, document.sceneObjects[0].data.scale));
        // A scale with zeros on two axes is kept as it was written.
        Assert.Equal(new SerializeVector3(0, 0, 1), document.sceneObjects[1].data.scale);
        CampaignStageDefinition stage = Assert.Single(document.stages);
        // Both numbers 9 fall back to a valid value. The target id stays, although nothing in the
        // document has that id.
        Assert.Equal((CampaignStageCompletionType.Victory, CampaignObjectiveType.EliminateEnemyInitialForces, "nowhere"),
            (stage.data.completionType, stage.data.objective.objectiveType, stage.data.objective.targetId));
        // The action of type 5 is dropped, while the one of type 1 keeps its message.
        Assert.Equal("Go", Assert.Single(stage.startActions).data.message);

        // Of two objects with the same id, the first one keeps it.
        Assert.Equal(("campaign-1", "twice", "place"), (document.campaignId, group.groupId, document.sceneObjects[0].objectId));
        Assert.Matches("^scene-[0-9a-f]{32}$", document.sceneObjects[1].objectId);
        // The group already has the id "twice", so ids must differ between kinds of parts too, not
        // just within one list.
        Assert.Matches("^stage-[0-9a-f]{32}$", stage.stageId);
        // Cloning a repaired document changes nothing more. The newly made ids stay as well, so
        // links to them hold.
        Assert.Equal(RecordJson.Write(document), RecordJson.Write(CampaignDocumentUtility.Clone(document)));
    }

    [Fact]
    public void A_campaign_of_another_version_gives_way_to_a_new_one_of_the_same_name()
    {
        var preset = new CommonData.HistoricalPreset { presetName = "Old" };
        preset.campaign.schemaVersion = 3;
        // Gives the old campaign some content, which must not reach the new one.
        preset.campaign.sceneObjects.Add(CampaignDocumentUtility.CreateSceneObject(CampaignSceneObjectType.SpawnZone, "Zone"));
        CampaignDocument campaign = CampaignDocumentUtility.FromHistoricalPreset(preset);
        Assert.Equal("Old", campaign.displayName);
        Assert.True(CampaignDocumentUtility.IsDefaultDocument(campaign));
        // A single action is enough for a campaign to no longer count as default.
        campaign.stages[0].startActions.Add(CampaignDocumentUtility.CreateAction(CampaignStageActionType.ShowMessage));
        Assert.False(CampaignDocumentUtility.IsDefaultDocument(campaign));
    }

    [Fact]
    public void A_group_arrives_in_a_zone_that_its_team_may_use()
    {
        var document = new CampaignDocument();
        var editor = new CampaignReinforcementEditor(new Provider(document));
        CampaignForceGroupDefinition group = editor.CreateGroup();
        // There is no zone yet, so the group starts with an empty id instead of failing.
        Assert.Equal("", group.data.spawnObjectId);

        AddZone("red", TeamManager.Team.red);
        // Adding a zone alone does not touch the group; SetTeam is the call that looks for one.
        editor.SetTeam(group, TeamManager.Team.red);
        Assert.Equal("red", group.data.spawnObjectId);
        editor.SetTeam(group, TeamManager.Team.blue);
        // Blue may not use red's zone, so the link is cleared.
        Assert.Equal("", group.data.spawnObjectId);
        AddZone("any", TeamManager.Team.none);
        editor.SetTeam(group, TeamManager.Team.blue);
        AddZone("blue", TeamManager.Team.blue);
        editor.SetTeam(group, TeamManager.Team.blue);
        // A zone without a team is open to blue. The group keeps it even after blue gets a zone of
        // its own, because a link that is still allowed is not replaced.
        Assert.Equal("any", group.data.spawnObjectId);
        // A new search prefers the team's own zone, although "any" comes earlier in the list.
        Assert.Equal("blue", CampaignReinforcementEditor.FindSpawnZone(document, TeamManager.Team.blue));

        void AddZone(string id, TeamManager.Team team)
        {
            CampaignSceneObjectDefinition zone = CampaignDocumentUtility.CreateSceneObject(CampaignSceneObjectType.SpawnZone, id);
            (zone.objectId, zone.data.ownerTeam) = (id, team);
            document.sceneObjects.Add(zone);
        }
    }

    private sealed class Provider(CampaignDocument document) : ICampaignDocumentProvider
    {
        public CampaignDocument GetCampaignDocument() => document;
    }
}
