/*
 * Plays the campaign editor as a user would, with clicks, keys, drags and touches in a headless
 * game. The constructor brings each test to the editor on the same map. From there one test sets
 * up forces, saves and loads them, fights and takes over a vehicle; the other two write a campaign
 * on the map and choose and move places on it. The checks read both the view and the mode's data,
 * and the number of executed commands shows whether an input became a step of the history. Each
 * test ends by making sure that the game reported no errors.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.Campaign;

public sealed class CampaignScreenTests : IDisposable
{
    /// <summary>
    /// Fields are initialised in order and before the constructor body, so the battlefield and its
    /// game exist when the constructor enters the editor.
    /// </summary>
    private readonly Battlefield _field = new();
    private readonly HistoricalGameMode _mode = new();

    public CampaignScreenTests() => Game.EnterEditor(_mode, "proving-ground");

    private HeadlessGame Game => _field.Game;
    private static HistoricalGameMode_ViewBinding View => PlayerHands.OpenView<HistoricalGameMode_ViewBinding>();
    private List<CommonData.HistoricalPreset.VehiclePreset> Forces => _mode.CurPreset.Get().vehiclePresets;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Forces_are_set_up_saved_fought_with_and_taken_over()
    {
        Game.Click(View.StartBattleButton);
        // There are no forces yet, so the button must not start a battle.
        Assert.Equal(HistoricalGameModeStage.Editor, _mode.CurStage.Get());

        // The two equal names share one row with a count of 2, and "nothing" gets the second row.
        // Red has three vehicles in total.
        _mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(Forces, ["is3", "is3", "nothing"], Team.red));
        Game.Run(0.1f);
        Click(View.RedTeamContent.Children[0], "CountMinus");
        Assert.Equal(1, Forces[0].count);
        Click(View.RedTeamContent.Children[0], "CountPlus");
        Click(View.RedTeamContent.Children[1], "Switch");
        // Minus and plus cancel out, and the switch moves the second row to blue, which leaves two
        // against one.
        Assert.Equal(("2", "1"), (View.RedTeamCountLabel.Text, View.BlueTeamCountLabel.Text));
        Game.Click(View.CampaignUndoButton);
        // One undo takes back the switch alone, not the changes of the count.
        Assert.Equal(("3", "0"), (View.RedTeamCountLabel.Text, View.BlueTeamCountLabel.Text));
        Game.Click(View.CampaignRedoButton);
        Game.Click(View.JoinBlueTeamButton);
        Assert.True(Game.IsSeen(View.BlueTeamPlayerIndicator) && !Game.IsSeen(View.JoinBlueTeamButton));
        // Back to red, because the takeover below needs a teammate, and red is the side with two
        // vehicles.
        Game.Click(View.JoinRedTeamButton);

        var saves = PlayerHands.Part<HistoricalGameModeLoadSaveHandler>();
        saves.HandleSave("Two to one");
        Assert.Equal("Two to one", saves.GetDefaultSaveName());
        saves.RefreshLoadList(static name => name.Contains("to"));
        // Deleted after saving, so the row can come back only through loading.
        Click(View.BlueTeamContent.Children[0], "Delete");
        Assert.Empty(View.BlueTeamContent.Children);
        // The index refers to the filtered list of names, not to the full list of saves.
        saves.HandleLoad(saves.FilterLoadNames.IndexOf("Two to one"));
        Game.Run(0.1f);
        // Loading asks first, and the saved forces replace the current ones after the
        // confirmation.
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Game.Run(0.1f);
        Assert.Single(View.BlueTeamContent.Children);

        Game.Click(View.StartBattleButton);
        Game.RunUntil(static () => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        Game.Deploy();
        // Three players are the two red vehicles and the blue one that were set up above.
        Game.RunUntil(static () => Players.Count == 3 && Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 40);
        LockAllVehicles();
        // Taken before the player's vehicle is destroyed, to compare it later with the vehicle
        // that is taken over.
        BaseInitSystem friend = Players.Single(static player => player.GetTeam() == Team.red && !player.IsLocalPlayer()).Vehicle!;
        Player.Kill();
        Game.RunUntil(static () => IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 8);
        Game.Run(0.5f);
        // Confirming is possible only after a row has been chosen.
        Assert.False(View.TakeOverConfirmButton.IsEnabled);
        // The teammate is the one vehicle on offer. Single would fail if the blue one were listed
        // too.
        Game.Click(Assert.Single(PlayerHands.Part<HistoricalTakeOverUIComponent>().RowButtons));
        Game.Click(View.TakeOverConfirmButton);
        Game.Run(0.5f);
        Assert.True(friend.IsLocalPlayer());
        Assert.False(IsShown(UDocUIEnum.HISTORICAL_GAME_MODE));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_campaign_is_written_on_the_map_and_every_step_can_be_taken_back()
    {
        // Held for the whole test: the commands and the undos have to work on this same object for
        // the checks below to see them.
        CampaignDocument campaign = _mode.CurCampaign.Get();
        Assert.False(Game.IsSeen(View.CampaignInspectorPanel));
        Game.Click(View.CampaignAdvancedModeButton);
        Game.Run(0.2f);

        Vector2 middle = Game.MiddleOf(View.SceneView);
        Game.Click(View.CampaignPlaceSpawnButton);
        Game.Click(middle);
        CampaignSceneObjectDefinition zone = Assert.Single(campaign.sceneObjects);
        Assert.Equal(CampaignSceneObjectType.SpawnZone, zone.objectType);
        // The click on the screen has to end up as a place on the map, not at the origin.
        Assert.NotEqual(Vector3.Zero, zone.data.position.ToVector3());
        Game.Run(0.2f);
        // The grid follows the height of the selected zone.
        Assert.Equal(zone.data.position.ToVector3().Y, GridManager.Instance.Height, 0.1f);

        // A click beside the marker clears the selection; a click on it selects it again.
        Game.Click(middle - new Vector2(0, 150));
        Assert.True(Game.IsSeen(View.CampaignInspectorEmptyLabel));
        Game.Click(View.CampaignSelectToolButton);
        Game.Click(middle);
        Assert.Equal(zone.data.displayName, View.CampaignInspectorTitleLabel.Text);

        Game.Click(View.AddCampaignObjectButton);
        ClickText("Reinforcements");
        CampaignForceGroupDefinition group = Assert.Single(campaign.reinforcements);
        // The new group gets the existing zone without being asked to.
        Assert.Equal(zone.objectId, group.data.spawnObjectId);

        Game.Click(View.CampaignTimelineTabButton);
        Game.Click(View.AddCampaignStageButton);
        Assert.Equal([CampaignStageCompletionType.NextStage, CampaignStageCompletionType.Victory], campaign.stages.Select(static stage => stage.data.completionType));
        ClickText(">", 1);   // the objective after the last is the first
        Assert.Equal(CampaignObjectiveType.ReachArea, campaign.stages[1].data.objective.objectiveType);
        Game.Click(View.CampaignValidateButton);
        Assert.NotEqual("", View.CampaignValidationHintLabel.Text);

        // Ctrl+Z undoes a step as well, but not behind a dialog.
        int steps = _mode.GetCommands().ExecutedCommands.Count;
        // Opens the dialog that asks whether to leave; it stays open during the first Ctrl+Z.
        GameModeManager.Instance.TryExitGameMode();
        Game.Run(0.1f);
        Game.Hold(Key.LeftCtrl);
        Game.Press(Key.Z);
        Assert.Equal(steps, _mode.GetCommands().ExecutedCommands.Count);
        Game.Click(Game.View<GameDialog_ViewBinding>().CancelButton);
        // Ctrl is still held down, so this is the same shortcut again, now with the dialog closed.
        Game.Press(Key.Z);
        Game.LetGo(Key.LeftCtrl);
        Assert.Equal(steps - 1, _mode.GetCommands().ExecutedCommands.Count);

        // There were four steps: the zone, the group, the stage and its objective. Ctrl+Z took
        // back one of them, so three remain.
        for (int i = 0; i < 3; i++)
            Game.Click(View.CampaignUndoButton);
        Assert.False(View.CampaignUndoButton.IsEnabled);
        Assert.True(CampaignDocumentUtility.IsDefaultDocument(campaign));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_zone_inside_an_area_can_be_chosen_and_moved()
    {
        CampaignDocument campaign = _mode.CurCampaign.Get();
        Game.Click(View.CampaignAdvancedModeButton);
        Game.Run(0.2f);
        Vector2 middle = Game.MiddleOf(View.SceneView);
        // The area and both zones are placed on the same point, so that they cover each other and
        // a click there could mean any of them.
        foreach (Button tool in (Button[])[View.CampaignPlaceAreaButton, View.CampaignPlaceSpawnButton, View.CampaignPlaceSpawnButton])
        {
            Game.Click(tool);
            Game.Click(middle);
            Game.Run(0.1f);
            Assert.Equal(campaign.sceneObjects[^1].data.displayName, View.CampaignInspectorTitleLabel.Text);
        }

        // The checks tell the places apart by the name in the inspector's title, so the names have
        // to differ.
        Assert.Equal(3, campaign.sceneObjects.DistinctBy(static place => place.data.displayName).Count());
        // Takes back the second zone, which leaves the area and one zone.
        Game.Click(View.CampaignUndoButton);
        Game.Click(View.CampaignSelectToolButton);
        // Repeated clicks on one point go through the places that lie there, here the area first
        // and then the zone. The zone is therefore selected when the loop ends.
        foreach (CampaignSceneObjectDefinition place in campaign.sceneObjects)
        {
            Game.Click(middle);
            Assert.Equal(place.data.displayName, View.CampaignInspectorTitleLabel.Text);
        }

        // A short drag of a handle is a step of the history, a click on one is none.
        CampaignSceneObjectDefinition zone = campaign.sceneObjects[1];
        Vector3 start = zone.data.position.ToVector3();
        int steps = _mode.GetCommands().ExecutedCommands.Count;
        Game.Click(View.CampaignMoveToolButton);
        Game.Drag(OnHandle(0.8f), OnHandle(0.8f) + new Vector2(8, 0));
        Game.Run(0.1f);
        Assert.NotEqual(start, zone.data.position.ToVector3());
        Assert.Equal((zone.data.displayName, steps + 1), (View.CampaignInspectorTitleLabel.Text, _mode.GetCommands().ExecutedCommands.Count));

        // Written directly, so it adds no step to the history. The event has to be raised by hand
        // for the view to learn of the change.
        zone.data.eulerAngles = new SerializeVector3(0, 270, 0);
        _mode.OnCommandsChanged.Invoke(true);
        // The three clicks hit the arm of the move handle, its centre and the ring for rotating.
        // None may add a step, or select the area that lies under the zone.
        foreach ((Button tool, float reach) in (ReadOnlySpan<(Button, float)>)[(View.CampaignMoveToolButton, 0.8f), (View.CampaignMoveToolButton, 0), (View.CampaignRotateToolButton, 0.6f)])
        {
            Game.Click(tool);
            Game.Click(OnHandle(reach));
            Game.Run(0.1f);
            Assert.Equal((zone.data.displayName, steps + 1), (View.CampaignInspectorTitleLabel.Text, _mode.GetCommands().ExecutedCommands.Count));
        }

        // A finger can drag the handle too. The same touch also counts as a tap, which must not select anything else.
        View.MobileModeToggle.Value = true;
        Game.Click(View.CampaignMoveToolButton);
        // Worked out once, because OnHandle reads the zone's current position, which changes
        // during the drag.
        Vector2 handle = OnHandle(0.8f);
        foreach ((InputEventKind kind, float way) in (ReadOnlySpan<(InputEventKind, float)>)[(InputEventKind.TouchDown, 0), (InputEventKind.TouchMove, 8), (InputEventKind.TouchUp, 8)])
        {
            Game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Device = 1, Position = handle + new Vector2(way, 0) });
            // Lets the game handle each event before the next one arrives, so that down, move and
            // up are not taken in together.
            Game.Run(0.02f);
        }

        Game.Run(0.1f);
        // Two steps more than at the start: one from the mouse drag and one from the touch.
        Assert.Equal((zone.data.displayName, steps + 2), (View.CampaignInspectorTitleLabel.Text, _mode.GetCommands().ExecutedCommands.Count));
        Assert.Empty(Game.Errors);

        // Finds a point of the handle on the screen along the world's X axis. The offset grows
        // with the distance to the camera, so the handle looks equally large from near and far. At
        // a distance of 100, a reach of 0.8 gives 0.8 * 0.09 * 100 = 7.2 units.
        Vector2 OnHandle(float reach)
        {
            Vector3 at = zone.data.position.ToVector3();
            return CommanderSteps.OnScreen(at + Vector3.UnitX * (reach * 0.09f * Vector3.Distance(CamManager.Instance.GetGameCamera()!.Transform.Position, at)));
        }
    }

    private void Click(Control row, string name) => Game.ScrollAndClick(row.Part<Button>(name));

    /// <summary>
    /// Looks through the visible buttons for the text, where "&gt;" also stands for buttons named
    /// "row-next". The index starts at 0, so 1 means the second match, and ElementAt throws if
    /// there are too few.
    /// </summary>
    private void ClickText(string text, int index = 0) => Game.ScrollAndClick(View.root.GetLogicalDescendants().OfType<Button>()
        .Where(button => Game.IsSeen(button) && (button.Content as string == text || button.Name == "row-next" && text == ">")).ElementAt(index));
}
