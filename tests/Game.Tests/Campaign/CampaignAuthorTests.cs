/*
 * Drives the campaign editor with clicks, drags and keys, and checks the resulting document,
 * messages and drafts. Each test starts in its own home folder with the editor open on
 * proving-ground. The battlefield and the mode are replaced when a test restarts the game or
 * enters the mode again, and the properties read through these two fields, so the helpers follow
 * the current game. The form helpers find rows by their localized label, so the right tab, stage
 * or object must be selected before they are called.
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

namespace Vantrel.Tests.Campaign;

/// <summary>A player writes a campaign with every kind of objective, by mouse and keys, and continues it another day.</summary>
public sealed class CampaignAuthorTests : IDisposable
{
    private Battlefield _field;
    private HistoricalGameMode _mode = null!;

    /// <summary>
    /// The home folder must be set before the battlefield starts, so that the game reads and writes
    /// its presets and drafts there. OpenEditor comes last because it needs the running game.
    /// </summary>
    public CampaignAuthorTests()
    {
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _field = new Battlefield();
        OpenEditor("proving-ground");
    }

    private HeadlessGame Game => _field.Game;
    /// <summary>
    /// Read anew at each access: a reference kept across ComeAgain or a restart would belong to an
    /// earlier mode.
    /// </summary>
    private CampaignDocument Campaign => _mode.CurCampaign.Get();
    /// <summary>
    /// DragArea compares this count before and after, to prove that a whole drag becomes one step.
    /// </summary>
    private int Steps => _mode.GetCommands().ExecutedCommands.Count;
    private static HistoricalGameMode_ViewBinding View => PlayerHands.OpenView<HistoricalGameMode_ViewBinding>();
    private string Toast => Game.View<GameDialog_ViewBinding>().ToastLabel.Text!;

    /// <summary>
    /// The game ends while its own home folder is still configured; then the paths go back to the
    /// shared folder for the tests that follow.
    /// </summary>
    public void Dispose()
    {
        _field.Dispose();
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    /// <summary>
    /// Builds a campaign step by step and tries to start the battle while something is still
    /// missing, so that each refusal shows its own reason. Then it saves, restarts the game on
    /// another map and loads the preset there, which must bring back both the map and the exact
    /// JSON.
    /// </summary>
    [Fact]
    public void All_four_objectives_are_written_saved_and_loaded_after_a_restart_from_the_editor_of_another_map()
    {
        Refuse(Text("CampaignNeedForces"));
        Pick(View.AddRedVehicleButton, "is3", "su100");
        Pick(View.AddBlueVehicleButton, "pt76");

        Game.Click(View.CampaignAdvancedModeButton);
        Game.Run(0.2f);
        Vector2 middle = Game.MiddleOf(View.SceneView);
        // The order matters: the area is placed third, so it is sceneObjects[2] when DragArea
        // takes it.
        Place(View.CampaignPlaceSpawnButton, middle - new Vector2(150, 0));
        Place(View.CampaignPlaceObjectiveButton, middle + new Vector2(150, 0));
        Place(View.CampaignPlaceAreaButton, middle);
        DragArea(Campaign.sceneObjects[2]);

        Game.Click(View.AddCampaignObjectButton);
        ClickText("CampaignReinforcement");
        Press("Team", "row-next");
        Refuse(Say("CampaignIssueNoVehiclesFmt", "Group 1"));
        Pick(Rows("Vehicles")[^1].Part<Button>("row-button"), "pt76");
        Vector2 number = Game.MiddleOf(Rows("CampaignCount")[0].Part<Control>("row-scrub"));
        // The exact count depends on how fast the scrub counts, so a range is accepted here; the
        // form field must then show the same number as the document.
        DragSlowly(number, number + new Vector2(300, 0));
        Assert.InRange(Campaign.reinforcements[0].vehicles[0].count, 2, CampaignDocumentUtility.MaxVehicles);
        Assert.Equal($"{Campaign.reinforcements[0].vehicles[0].count}", Rows("CampaignCount")[0].Part<TextField>("row-field").Value);

        Game.Click(View.CampaignTimelineTabButton);
        // The campaign already has one stage, so three clicks make four, one for each kind of
        // objective.
        for (int i = 1; i < 4; i++)
            Game.Click(View.AddCampaignStageButton);
        // One press leads from the last kind to the first. Stages 0, 1 and 2 therefore need one,
        // two and three presses to get kinds 0, 1 and 2, and stage 3 keeps the last kind that it
        // starts with.
        ChooseObjective(stage: 0, presses: 1);
        AddAction("CampaignActionMessage");
        // The message counts from 1: stage index 0 is "Stage 1", and its single action is number
        // 1.
        Refuse(Say("CampaignIssueActionNoMessageFmt", $"Stage 1 {Text("CampaignOnStart")}", 1));
        Game.ScrollAndClick(Rows("CampaignMessage")[0].Part<TextField>("row-field"));
        Game.Type("Drive to the crossing");
        Game.Press(Key.Enter);
        ChooseObjective(stage: 1, presses: 2);
        ChooseObjective(stage: 2, presses: 3);
        // The third stage is refused as long as the group has not been spawned. It is still the
        // selected stage, so the next action lands at its start and makes the campaign ready.
        Refuse(Say("CampaignIssueSpawnOrderFmt", "Stage 3"));
        AddAction("CampaignActionSpawn");

        Game.Click(View.CampaignValidateButton);
        Assert.Equal((Text("CampaignReady"), ""), (View.CampaignValidationStatusLabel.Text, View.CampaignValidationHintLabel.Text));
        // Compares the stages with the enum in order, which also proves the number of presses
        // above.
        Assert.Equal(Enum.GetValues<CampaignObjectiveType>(), Campaign.stages.Select(static stage => stage.data.objective.objectiveType));

        Game.Click(View.SavePresetButton);
        Game.Run(0.1f);
        Game.Press(Key.Enter);
        Game.Run(0.1f);
        Assert.False(GameMainLoadSaveUIComponent.SaveVisibility.Get());
        // Taken before the restart, because afterwards both properties read from the new mode.
        string written = RecordJson.Write(Campaign), forces = RecordJson.Write(_mode.CurPreset.Get());
        Assert.Empty(Game.Errors);

        // The game is replaced but the home folder stays, so the second game can know the campaign
        // only from what was written to disk.
        _field.Dispose();
        _field = new Battlefield(seed: 2);
        OpenEditor("river-valley");
        Game.Click(View.LoadPresetButton);
        Game.Run(0.1f);
        // The save dialog was confirmed without typing, so the entry bears the default name. The
        // label is found by this text, and the second child of the panel around it is clicked to
        // load the entry.
        Game.Click(Game.View<GameMainOverlay_ViewBinding>().LoadList.GetLogicalDescendants().OfType<TextBlock>().Single(static name => name.Text == Text("HistoricalPreset"))
            .GetLogicalParent<DockPanel>()!.Children[1]);
        // Loading from river-valley also changes the map, so the wait needs both the new map and
        // the form that is shown on it.
        Game.RunUntil(static () => MapDataManager.Instance.currentMap?.GetGuid() == "proving-ground" && BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 60);
        Assert.Equal((written, forces), (RecordJson.Write(Campaign), RecordJson.Write(_mode.CurPreset.Get())));
        Game.Click(View.StartBattleButton);
        Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// Follows a draft through its life: written by hand, kept through a tried battle and repeated
    /// leaving, protected from being replaced without consent, and removed once the campaign is
    /// saved under a name.
    /// </summary>
    [Fact]
    public void What_was_tried_or_left_without_saving_waits_on_its_map()
    {
        foreach (TeamManager.Team team in (TeamManager.Team[])[TeamManager.Team.red, TeamManager.Team.blue])
            _mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(_mode.CurPreset.Get().vehiclePresets, ["is3"], team));
        Game.Click(View.CampaignAdvancedModeButton);
        Game.Run(0.2f);
        Place(View.CampaignPlaceObjectiveButton, Game.MiddleOf(View.SceneView));
        string written = RecordJson.Write(Campaign);
        // Changed after the text was taken; the team is compared by itself in the loop below.
        _mode.CurTeam.Set(TeamManager.Team.blue);
        _mode.SaveDraft();
        Assert.Equal(written, RecordJson.Write(Assert.Single(CommonDataManager.Instance.GetHistoricalDrafts()).campaign));
        Game.Click(View.StartBattleButton);
        Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        // The second round shows that restoring a draft does not use it up. The 2 is one vehicle
        // entry for each team from the start of the test.
        for (int i = 0; i < 2; i++)
        {
            ComeAgain();
            Assert.Equal((written, 2, TeamManager.Team.blue), (RecordJson.Write(Campaign), _mode.CurPreset.Get().vehiclePresets.Count, _mode.CurTeam.Get()));
        }

        // Another campaign replaces this one only if the player agrees, also from the editor of another map.
        CommonData.HistoricalPreset other = HistoricalGameMode.ClonePreset(_mode.CurPreset.Get());
        Assert.True(_mode.WouldReplaceWork(other));
        _field.Leave();
        OpenEditor("river-valley");
        // River-valley has no unsaved work of its own, yet loading the other campaign would still
        // replace the draft that waits on proving-ground. The two questions must therefore be
        // answered separately.
        Assert.False(_mode.HasUnsavedWork());
        Assert.True(_mode.WouldReplaceWork(other));
        ComeAgain();
        var saves = PlayerHands.Part<HistoricalGameModeLoadSaveHandler>();
        // The list is filled without a filter before entry 0 is loaded from it. The question that
        // follows is cancelled, so the campaign must stay as written.
        saves.RefreshLoadList(static _ => true);
        saves.HandleLoad(0);
        Game.Run(0.1f);
        Game.Click(Game.View<GameDialog_ViewBinding>().CancelButton);
        Assert.Equal(written, RecordJson.Write(Campaign));

        // For a changed campaign of the game, the dialog offers another name: saved under the old one, the original would be lost.
        CommonData.HistoricalPreset example = ExampleCampaigns.Load()[0];
        Assert.Equal(Text("HistoricalPreset"), saves.GetDefaultSaveName());
        _mode.CurPreset.Get().presetName = example.presetName;
        Assert.Equal($"{example.presetName} 2", saves.GetDefaultSaveName());
        _mode.CurPreset.Get().presetName = "";

        // The saved campaign is in the list, and a new one can begin.
        saves.HandleSave("Mine");
        // Saving removes the draft as well; otherwise ComeAgain would restore it instead of
        // opening a default document.
        Assert.False(_mode.HasUnsavedWork());
        Assert.Empty(CommonDataManager.Instance.GetHistoricalDrafts());
        ComeAgain();
        Assert.True(CampaignDocumentUtility.IsDefaultDocument(Campaign));
        Assert.Empty(_mode.CurPreset.Get().vehiclePresets);
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// Makes the storage folder fail, so that a draft cannot be written, and expects a warning both
    /// when the window is closed and when the mode is left. After the failure has ended, the work
    /// must still reach the disk.
    /// </summary>
    [Fact]
    public void On_a_full_disk_the_author_is_warned_and_can_still_save_later()
    {
        _mode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(_mode.CurPreset.Get().vehiclePresets, ["is3"], TeamManager.Team.red));
        RetryingFile.BeforeAccess = static path =>
        {
            // Paths outside the storage folder still work, so the game itself keeps running.
            if (path.StartsWith(CommonDataManager.Storage, StringComparison.Ordinal))
                throw new IOException("The disk is full.");
        };
        try
        {
            Func<bool> mayClose = Game.Host.Service<DisplayService>().Display.MayClose!;
            Assert.False(mayClose());
            Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
            // Closing is still refused while the question is open, since the work has not been
            // stored. In the test of the unfinished message, where the draft can be written, the
            // second call permits it.
            Assert.Equal((Say("UnsavedWillBeLost", Text("QuitGameConfirm")), false), (GameDialog.Question, mayClose()));
            Game.Click(Game.View<GameDialog_ViewBinding>().CancelButton);
            GameModeManager.Instance.TryExitGameMode();
            Assert.Equal(Say("UnsavedWillBeLost", Text("ExitModeConfirm")), GameDialog.Question);
            Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
            Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
            Assert.False(GameModeManager.HasActiveGameMode);
        }
        finally
        {
            // The hook is static: left in place, it would make the storage fail for later tests
            // too.
            RetryingFile.BeforeAccess = null;
        }

        // The hook is gone before the game ends, so the work that could not be written can still
        // be stored. The new game uses the same home folder and must find exactly one draft.
        _field.Dispose();
        _field = new Battlefield(seed: 2);
        OpenEditor("proving-ground");
        Assert.Single(CommonDataManager.Instance.GetHistoricalDrafts());
    }

    /// <summary>
    /// The text is typed without Enter, so the field still holds it when closing begins. The
    /// attempt to close must itself carry the text into the draft.
    /// </summary>
    [Fact]
    public void A_message_that_is_still_being_typed_is_kept_when_the_window_is_closed()
    {
        Game.Click(View.CampaignAdvancedModeButton);
        Game.Run(0.2f);
        Game.Click(View.CampaignTimelineTabButton);
        // With zero presses this just selects the stage, which AddAction needs.
        ChooseObjective(stage: 0, presses: 0);
        AddAction("CampaignActionMessage");
        Game.ScrollAndClick(Rows("CampaignMessage")[0].Part<TextField>("row-field"));
        Game.Type("Hold the bridge");
        Func<bool> mayClose = Game.Host.Service<DisplayService>().Display.MayClose!;
        // The first call refuses and brings up the question; once that is seen, a second call lets
        // the window close.
        Assert.False(mayClose());
        Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
        Assert.True(mayClose());
        Assert.Contains("Hold the bridge", RecordJson.Write(Assert.Single(CommonDataManager.Instance.GetHistoricalDrafts())));
    }

    private static string Text(string key) => LocalizationManager.Get(key);
    private static string Say(string key, params object[] values) => string.Format(Text(key), values);

    /// <summary>
    /// Game reads the current battlefield, so after a restart the new one must be assigned before
    /// this call.
    /// </summary>
    private void OpenEditor(string map)
    {
        _mode = new HistoricalGameMode();
        Game.EnterEditor(_mode, map);
    }

    /// <summary>Leaves the mode, starts it once more and takes the map that it offers.</summary>
    private void ComeAgain()
    {
        _field.Leave();
        _mode = new HistoricalGameMode();
        Game.Click(Game.OpenForm(_mode).ConfirmButton);
        Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 60);
        Game.Run(0.5f);
    }

    /// <summary>Expects that the battle does not begin, and that the player reads the reason.</summary>
    private void Refuse(string reason)
    {
        Game.Click(View.StartBattleButton);
        Assert.Equal((HistoricalGameModeStage.Editor, reason), (_mode.CurStage.Get(), Toast));
    }

    /// <summary>
    /// Opens the vehicle picker with the given button, clicks the vehicles by their display names
    /// and goes back. The caller gives the identifiers, which are translated through the vehicle's
    /// info.
    /// </summary>
    private void Pick(Button add, params string[] vehicles)
    {
        Game.ScrollAndClick(add);
        BattleConfig_ViewBinding picker = Game.View<BattleConfig_ViewBinding>();
        foreach (string vehicle in vehicles)
        {
            Game.Run(0.1f);
            // The control's name is compared as well as its text, so that another label with the
            // same text is not clicked.
            Game.ScrollAndClick(picker.VehiclePickerGrid.GetLogicalDescendants().OfType<TextBlock>().First(name => name.Name == "name" && name.Text == TestField.Info(vehicle).GetDisplayName()));
        }

        Game.Click(picker.VehiclePickerBackButton);
        Game.Run(0.1f);
    }

    /// <summary>
    /// The tool is clicked first, so that the click on the map places an object; the short run lets
    /// the editor take it in before the caller reads the document.
    /// </summary>
    private void Place(Button tool, Vector2 at)
    {
        Game.Click(tool);
        Game.Click(at);
        Game.Run(0.1f);
    }

    /// <summary>Moves an area by a handle on the map, then by a number of the form.</summary>
    private void DragArea(CampaignSceneObjectDefinition area)
    {
        int before = Steps;
        Vector3 start = area.data.position.ToVector3();
        // The handles grow with the distance of the camera, so the grip is computed from it. At a
        // distance of 100, the length is 9: the drag starts 7.2 from the centre and ends at 13.2,
        // which moves the area by 6.
        float length = 0.09f * Vector3.Distance(CamManager.Instance.GetGameCamera()!.Transform.Position, start);
        Vector2 handle = CommanderSteps.OnScreen(start + Vector3.UnitX * 0.8f * length), goal = CommanderSteps.OnScreen(start + Vector3.UnitX * (0.8f * length + 6));
        DragSlowly(handle, goal);
        Assert.Equal(6, area.data.position.x - start.X, 0.1f);
        // The drag consists of many mouse moves but must count as one command; otherwise a single
        // undo would take back just a part of it.
        Assert.Equal(before + 1, Steps);

        Vector2 scrub = Game.MiddleOf(Rows("Position")[0].Part<Control>("row-z-scrub"));
        DragSlowly(scrub, scrub + new Vector2(60, 0));
        Assert.NotEqual(start.Z, area.data.position.z);
        Assert.Equal(before + 2, Steps);
        // One undo for each drag: the first takes back the form's change along Z, the second the
        // handle's change along X.
        Game.Click(View.CampaignUndoButton);
        Game.Click(View.CampaignUndoButton);
        Assert.Equal(start, area.data.position.ToVector3());
    }

    /// <summary>
    /// Sends eleven moves from 0 to 1 in tenths and runs the game after each, so that the control
    /// under the pointer sees a path and not a single jump. The move before the press puts the
    /// pointer on the grip, and the release happens exactly at the goal.
    /// </summary>
    private void DragSlowly(Vector2 from, Vector2 to)
    {
        InputDevices devices = Game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = from });
        devices.Queue(new InputEvent(InputEventKind.MouseDown) { Position = from });
        for (int i = 0; i <= 10; i++)
        {
            devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = Vector2.Lerp(from, to, i / 10f) });
            Game.Run(0.02f);
        }

        devices.Queue(new InputEvent(InputEventKind.MouseUp) { Position = to });
        Game.Run(0.1f);
    }

    /// <summary>Presses the arrow beside the kind of objective. A new stage has the last kind, after which comes the first.</summary>
    private void ChooseObjective(int stage, int presses)
    {
        // The list has one child per stage in order, so the index of the stage is also the index
        // of the child.
        Game.ScrollAndClick((((Panel)View.CampaignTimelineScrollList.Content!).Children[stage]).Part<Button>("stage-header"));
        for (int i = 0; i < presses; i++)
            Press("AmmoType", "row-next");
    }

    /// <summary>Adds an action at the start of the selected stage.</summary>
    private void AddAction(string kindKey)
    {
        // The first row with this label belongs to the start of the stage. Its button opens the
        // choice of kinds, from which ClickText takes one.
        Game.ScrollAndClick(Rows("CampaignAction")[0].Part<Button>("row-button"));
        ClickText(kindKey);
    }

    private void Press(string labelKey, string button) => Game.ScrollAndClick(Rows(labelKey)[0].Part<Button>(button));

    /// <summary>The rows of the form with this label.</summary>
    private Control[] Rows(string labelKey)
    {
        // Gives the form time to show the result of the previous input; without it, the rows could
        // still be those of the earlier selection.
        Game.Run(0.1f);
        // Hidden labels are left out, and each remaining label is replaced by the nearest Grid
        // around it, which holds its buttons and fields. The order is that of the tree, so callers
        // take [0] for the first row; if no label matches, the array is empty and that index
        // throws.
        return [.. View.CampaignInspectorContent.GetLogicalDescendants().OfType<TextBlock>().Where(label => label.Name == "row-label" && label.Text == Text(labelKey) && label.IsEffectivelyVisible)
            .Select(static label => label.GetLogicalAncestors().OfType<Grid>().First())];
    }

    /// <summary>
    /// Finds a visible button whose content is the plain text itself. First throws if there is
    /// none, so a wrong label fails at once.
    /// </summary>
    private void ClickText(string key) =>
        Game.ScrollAndClick(View.root.GetLogicalDescendants().OfType<Button>().First(button => Game.IsSeen(button) && button.Content as string == Text(key)));
}
