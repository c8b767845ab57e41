namespace Vantrel.Core.GameMode.Campaign;

public interface ICampaignDocumentProvider
{
    CampaignDocument GetCampaignDocument();
}

/// <summary>Edits the reinforcement groups of a campaign.</summary>
/// <param name="provider">Provides the edited campaign.</param>
public sealed class CampaignReinforcementEditor(ICampaignDocumentProvider provider)
{
    /// <summary>Creates a group for the red team. The caller adds it to the document.</summary>
    public CampaignForceGroupDefinition CreateGroup()
    {
        CampaignDocument document = provider.GetCampaignDocument();
        int number = CampaignDocumentUtility.FreeNumber(document.reinforcements.Select(static group => group.data.displayName), NameOf);
        CampaignForceGroupDefinition group = CampaignDocumentUtility.CreateReinforcement(NameOf(number));
        group.data.spawnObjectId = FindSpawnZone(document, group.data.ownerTeam);
        return group;

        static string NameOf(int number) => LocalizationManager.Format("CampaignReinforcementFmt", number);
    }

    /// <summary>Finds the first spawn zone of the team, or else the first one for both teams.</summary>
    /// <returns>ID of the zone; empty if there is none.</returns>
    public static string FindSpawnZone(CampaignDocument document, TeamManager.Team team)
    {
        return (Find(team) ?? Find(TeamManager.Team.none))?.objectId ?? "";

        CampaignSceneObjectDefinition? Find(TeamManager.Team owner) =>
            document.sceneObjects.Find(place => place.objectType == CampaignSceneObjectType.SpawnZone && place.data.ownerTeam == owner);
    }

    public static void SetName(CampaignForceGroupDefinition group, string name) => group.data.displayName = name;

    /// <summary>Changes a group's team. The group keeps its zone if that is meant for the new team, too.</summary>
    public void SetTeam(CampaignForceGroupDefinition group, TeamManager.Team team)
    {
        CampaignDocument document = provider.GetCampaignDocument();
        group.data.ownerTeam = team;
        if (CampaignDocumentUtility.FindSceneObject(document, group.data.spawnObjectId) is not { } zone || zone.data.ownerTeam != TeamManager.Team.none && zone.data.ownerTeam != team)
            group.data.spawnObjectId = FindSpawnZone(document, team);
    }

    public static void SetSpawnObject(CampaignForceGroupDefinition group, string objectId) => group.data.spawnObjectId = objectId;

    public static void SetVehicleCount(CampaignVehicleDefinition vehicle, int count) => vehicle.count = CampaignDocumentUtility.ClampCount(count);
}
