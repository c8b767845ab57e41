namespace Vantrel.Core;

/// <summary>Buttons for starting the battle, removing deployed units, and leaving.</summary>
public sealed class CommanderRtsDeploymentComponent : CommanderRtsComponent
{
    public override void OnActivate()
    {
        view.StartBattleButton.Click += (_, _) => StartBattle();
        view.RemoveDeploymentButton.Click += (_, _) => gameMode.RemoveSelectedUnits();
        view.ExitButton.Click += static (_, _) => GameModeManager.Instance.TryExitGameMode();
        RefreshActions();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        WatchUnits(_ => RefreshActions(), _ => RefreshActions());
        WatchSelection(RefreshActions);
        Watch(gameMode.CurrentOwnerTeam, BindL10n);
    }

    /// <summary>The button names the side that the player will command: it is the one he has placed last.</summary>
    public override void BindL10n() =>
        view.StartBattleButton.Content = LocalizationManager.Label(LocalizationManager.Get("StartBattle"), $"{LocalizationManager.Get("Team")} {LetterOf(gameMode.CurrentOwnerTeam.Get())}");

    private void StartBattle()
    {
        if (!gameMode.TryEnterBattle() && !gameMode.CanEnterBattle())
            GameDialog.ShowToast(LocalizationManager.Get("PlaceVehicleNotice"));
    }

    private void RefreshActions()
    {
        view.StartBattleButton.IsEnabled = gameMode.CanEnterBattle();
        view.RemoveDeploymentButton.IsEnabled = gameMode.SelectedUnits.Count > 0;
    }
}
