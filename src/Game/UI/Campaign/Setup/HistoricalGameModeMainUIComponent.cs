/*
 * Connects the campaign editor's main view to the game mode. Buttons either set observable values
 * such as the current team or run commands on the preset, and listeners then refresh the matching
 * part of the view. OnActivate creates the row pool, wires the buttons and paints the initial
 * state, because the listeners only report later changes. The vehicle list is rebuilt as a whole
 * from the current preset, with pooled rows and one thumbnail binder shared by both teams.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core;

/// <summary>Initial forces of both teams, the player's team, and the start button.</summary>
public sealed partial class HistoricalGameModeMainUIComponent : HistoricalGameModeUIComponent, IUpdatable
{
    private const string SimpleModeClass = "hgm-simple-mode";

    private readonly VehicleThumbnailBinder _thumbs = new();
    /// <summary>
    /// Created in OnActivate and disposed in OnDeactivate, so RefreshVehicleList may only run
    /// between the two.
    /// </summary>
    private UdocRowPool _rowPool = null!;

    public override void OnActivate()
    {
        // One pool serves both teams. It starts on the red panel, and RefreshVehicleList moves it
        // to the right panel before it takes each row.
        _rowPool = new UdocRowPool(ctrl.GetTemplate("tpl-vehicle-item")!, view.RedTeamContent);
        view.AddRedVehicleButton.Click += (_, _) => OpenVehiclePicker(TeamManager.Team.red);
        view.AddBlueVehicleButton.Click += (_, _) => OpenVehiclePicker(TeamManager.Team.blue);
        view.JoinRedTeamButton.Click += (_, _) => gameMode.CurTeam.Set(TeamManager.Team.red);
        view.JoinBlueTeamButton.Click += (_, _) => gameMode.CurTeam.Set(TeamManager.Team.blue);
        view.StartBattleButton.Click += (_, _) => gameMode.StartBattleFromCampaignEditor();
        view.ExitButton.Click += static (_, _) => GameModeManager.Instance.TryExitGameMode();
        view.CampaignSimpleModeButton.Click += (_, _) => Context.SetAdvancedView(false);
        view.CampaignAdvancedModeButton.Click += (_, _) => Context.SetAdvancedView(true);

        // The first refreshes read the current values directly. The list refresh needs the pool
        // created above.
        RefreshTeam(gameMode.CurTeam.Get());
        RefreshVehicleList();
        RefreshStage(gameMode.CurStage.Get());
        RefreshViewMode();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Context.ViewModeChanged, RefreshViewMode);
        Listen(gameMode.CurStage, OnStageChanged);
        // Another preset brings another list of vehicles, so the rows and both totals are computed
        // again.
        Listen(gameMode.CurPreset, (_, _) => RefreshVehicleList());
        Listen(gameMode.CurTeam, OnTeamChanged);
        Listen(gameMode.OnCommandsChanged, OnCommandsChanged);
    }

    public override void OnDeactivate()
    {
        // The binder goes first, while the rows whose icons it was given still belong to a live
        // pool.
        _thumbs.DisposeAll();
        _rowPool.Dispose();
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        // The team names are fetched once and reused as labels and as arguments of the join
        // captions, so that both show the same wording.
        string red = LocalizationManager.Get("RedTeam"), blue = LocalizationManager.Get("BlueTeam");
        view.HeaderTitleLabel.Text = LocalizationManager.Get("History");
        view.CampaignSimpleModeButton.Content = LocalizationManager.Get("Classic");
        view.CampaignAdvancedModeButton.Content = LocalizationManager.Get("CampaignEditor");
        (view.RedTeamLabel.Text, view.BlueTeamLabel.Text) = (red, blue);
        view.JoinRedTeamButton.Content = LocalizationManager.Format("CampaignJoinFmt", red);
        view.JoinBlueTeamButton.Content = LocalizationManager.Format("CampaignJoinFmt", blue);
        view.RedTeamPlayerIndicator.Text = view.BlueTeamPlayerIndicator.Text = LocalizationManager.Get("PlayerTeam");
        view.StartBattleButton.Content = LocalizationManager.Get("StartBattle");
        view.AddRedVehicleButton.Content = view.AddBlueVehicleButton.Content = $"+ {LocalizationManager.Get("Vehicles")}";
    }

    /// <summary>Handles the keys for undo and redo.</summary>
    public void Update(float dt)
    {
        // Leaves before polling, so the undo and redo keys have no effect here in any stage other
        // than the editor.
        if (gameMode.CurStage.Get() != HistoricalGameModeStage.Editor)
            return;

        switch (WorkshopUndoRedoHotkeys.Poll())
        {
            case EUndoRedoHotkey.Undo: gameMode.RollCommand(); break;
            case EUndoRedoHotkey.Redo: gameMode.ReDoCommand(); break;
        }
    }

    /// <summary>
    /// The preset is read when the picker returns its guids, not when it opens, so the vehicles go
    /// to the preset that is current at that moment. The team is fixed by the button that was
    /// clicked.
    /// </summary>
    private void OpenVehiclePicker(TeamManager.Team team) => PickVehicles(guids =>
        gameMode.ExecuteCommand(new CampaignAddInitialVehiclesCommand(gameMode.CurPreset.Get().vehiclePresets, guids, team)));

    /// <summary>
    /// Lists the vehicles of both teams. Those that are not installed are listed too, so that the player can remove them, but not counted.
    /// </summary>
    private void RefreshVehicleList()
    {
        // Entries of both teams can alternate in the preset. With a cursor for each panel, every
        // row goes to its own team while the order within a team follows the preset.
        RowCursor red = new(view.RedTeamContent), blue = new(view.BlueTeamContent);
        int redTotal = 0, blueTotal = 0, order = 0;
        _rowPool.Reset();
        foreach (HistoricalPreset.VehiclePreset entry in gameMode.CurPreset.Get().vehiclePresets)
        {
            // Entries of any other team get no row, add to no total and use up no loading
            // priority.
            if (entry.ownerTeam is not (TeamManager.Team.red or TeamManager.Team.blue))
                continue;

            VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.vehicleGuid, checkKey: true);
            // A preset with 3 installed red vehicles and 2 blue ones that are not installed gives
            // totals of 3 and 0, although both entries get a row.
            int count = vehicle is null ? 0 : entry.count;
            bool isRed = entry.ownerTeam == TeamManager.Team.red;
            if (isRed)
                redTotal += count;
            else
                blueTotal += count;
            _rowPool.SetCursor(isRed ? red : blue);
            // The factory makes a row object for a control, and Bind then fills it for this entry.
            // The order runs on across both teams, so thumbnails are prioritised by position in
            // the preset and not by team.
            _rowPool.Get(static row => new VehicleRow(row), out _).Bind(gameMode, entry, vehicle, _thumbs, order++);
        }

        // Ends the pass that Reset began, so it must follow the last Get.
        _rowPool.End();
        view.RedTeamCountLabel.Text = redTotal.ToString(CultureInfo.InvariantCulture);
        view.BlueTeamCountLabel.Text = blueTotal.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// The indicator and the join button of a team are opposites: the player's team shows the
    /// indicator, the other one the button. Any value but red is shown as blue.
    /// </summary>
    private void RefreshTeam(TeamManager.Team team)
    {
        bool isRed = team == TeamManager.Team.red;
        SetVisible(view.RedTeamPlayerIndicator, isRed);
        SetVisible(view.JoinBlueTeamButton, isRed);
        SetVisible(view.BlueTeamPlayerIndicator, !isRed);
        SetVisible(view.JoinRedTeamButton, !isRed);
    }

    private void RefreshViewMode()
    {
        // The class on the root lets styles adapt the whole view, while the two buttons below only
        // mark which mode is selected.
        view.Root.Classes.Set(SimpleModeClass, !Context.IsAdvancedView);
        view.CampaignSimpleModeButton.Classes.Set(SelectedClass, !Context.IsAdvancedView);
        view.CampaignAdvancedModeButton.Classes.Set(SelectedClass, Context.IsAdvancedView);
    }

    /// <summary>
    /// Hides the whole view outside the editor stage. The component stays active and keeps
    /// listening, so it can show the view again when the stage returns.
    /// </summary>
    private void RefreshStage(HistoricalGameModeStage stage) => SetVisible(view.Root, stage == HistoricalGameModeStage.Editor);

    private void OnStageChanged(HistoricalGameModeStage before, HistoricalGameModeStage now) => RefreshStage(now);
    private void OnTeamChanged(TeamManager.Team before, TeamManager.Team now) => RefreshTeam(now);

    private void OnCommandsChanged(bool touchesDocument)
    {
        if (!touchesDocument)
            RefreshVehicleList();
    }
}
