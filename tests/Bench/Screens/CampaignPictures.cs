/*
 * Leads a campaign from its set-up through a battle to the takeover of another vehicle, with
 * pictures on the way. Write starts the mode, adds three vehicles and one scene object of each
 * type, and opens the timeline. Fight builds on that: it waits for exactly these three players,
 * kills the player's own and takes over another. Vehicles and scene objects are added by commands
 * to the mode, while most other steps press the buttons of the screens.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Sets up a campaign, fights until the player's vehicle is lost, and keeps a picture of each screen.</summary>
internal sealed class CampaignPictures : PictureTour
{
    public override string Name => "campaign-pictures";
    public override string Summary => $"pictures of the campaign's screens ({CommonOptions}, --map river-valley, --touch)";

    /// <summary>
    /// Looked up anew at each use, because the battle comes between the set-up and the takeover,
    /// and a stored view might no longer be the open one.
    /// </summary>
    private static HistoricalGameMode_ViewBinding View => PlayerHands.OpenView<HistoricalGameMode_ViewBinding>();

    protected override async Task Show(Options options)
    {
        await Write(options);
        await Fight();
    }

    private async Task Write(Options options)
    {
        string map = options.Text("--map") ?? "river-valley";
        BattleSteps.ChooseMap(map);
        var mode = new HistoricalGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        // The screen can be shown while the scene is still loading, so both conditions are needed.
        await Until(() => BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE) && !AssetBundleManager.IsLoadingScene);
        if (options.Has("--touch"))
            PlayerHands.OpenView<HistoricalGameMode_ViewBinding>().MobileModeToggle.Value = true;
        await Keep("empty", frames: 10);

        var forces = mode.CurPreset.Get().vehiclePresets;
        // Two vehicles for red and one for blue make up the three players that Fight waits for.
        // The second red one leaves the player something to take over.
        mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(forces, ["t34_85", "is3"], TeamManager.Team.red));
        mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(forces, ["panther_g"], TeamManager.Team.blue));
        await Keep("forces", frames: 20);
        // Comes before PlaceAll, which relies on the camera and the editor context of the scene
        // editor being there.
        Press(View.CampaignAdvancedModeButton);
        await PlaceAll(mode);
        await Keep("places", frames: 10);
        Press(View.CampaignTimelineTabButton);
        Press(View.AddCampaignStageButton);
        await Keep("stages", frames: 10);
        mode.LoadCampaign(null);
    }

    /// <summary>Places one object of each kind where the camera looks.</summary>
    private static async Task PlaceAll(HistoricalGameMode mode)
    {
        var screen = (HistoricalGameModeUICtrl)PlayerHands.Part<HistoricalCampaignSceneUIComponent>().RootUI;
        Transform eye = screen.FreeCamera!.CameraTransform;
        var hits = new RayHit[8];
        // The mask lets the ray hit terrain only, up to 5000 away, so objects are placed on the
        // ground and not on something standing on it.
        ScenePickUtil.Raycast(new Ray(eye.Position, eye.Forward), hits, 5000, 1 << SceneLayers.TerrainLayer, "Campaign pictures");
        screen.FreeCamera.MoveTo(hits[0].Point);
        foreach (CampaignSceneObjectType type in Enum.GetValues<CampaignSceneObjectType>())
        {
            CampaignSceneObjectDefinition place = CampaignDocumentUtility.CreateSceneObject(type, HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type));
            // Spreads the objects along the camera's right, 8 apart: type 0 lies 8 to the left of
            // the point, type 1 on it and type 2 8 to the right.
            place.data.position = new SerializeVector3(hits[0].Point + eye.Right * (8 * ((int)type - 1)));
            if (type == CampaignSceneObjectType.TriggerArea)
                place.data.scale = new SerializeVector3(5, 3, 5);
            mode.ExecuteCommand(new CampaignAddSceneObjectCommand(mode.CurCampaign.Get(), place));
            screen.EditorContext!.SelectSceneObject(place);
            // The area stays selected for two seconds before the loop selects the next object.
            if (type == CampaignSceneObjectType.TriggerArea)
                await Frame.Delay(2);
        }

        await Frame.Drawn();
    }

    private async Task Fight()
    {
        Press(View.StartBattleButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
        Press(PlayerHands.OpenView<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        await Until(() => BattleSteps.Players.Count == 3 && BattleSteps.Players.TrueForAll(static player => player.IsAlive));
        BattleSteps.LockAllVehicles();
        await Keep("battle", frames: 10);
        // Kills the player directly, so the loss does not depend on the course of the battle. The
        // campaign's screen then returns with the takeover list.
        BattleSteps.Player.Kill();
        await Until(() => BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE));
        await Keep("takeover", frames: 10);
        Press(PlayerHands.Part<HistoricalTakeOverUIComponent>().RowButtons[0]);
        await Keep("takeover-chosen", frames: 10);
        Press(View.TakeOverConfirmButton);
        await Keep("taken-over", frames: 20);
    }
}
