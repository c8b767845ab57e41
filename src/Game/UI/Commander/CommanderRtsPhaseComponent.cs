namespace Vantrel.Core;

/// <summary>Shows the elements of the current stage. While the player drives a unit, the only panel is the bar with the return button.</summary>
public sealed class CommanderRtsPhaseComponent : CommanderRtsComponent
{
    public override void BindL10n() => RefreshPhase();

    public override void AddListeners()
    {
        base.AddListeners();
        Watch(gameMode.CurrentStage, RefreshPhase);
        Watch(gameMode.ActedPawn, RefreshPhase);
        Watch(GameModeManager.Instance.HudContext, RefreshPhase);
    }

    private void RefreshPhase()
    {
        view.Root.IsVisible = HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get());
        view.DeploymentLayer.IsVisible = !IsBattle && !IsActing;
        view.BattleHudLayer.IsVisible = IsBattle && !IsActing;
        view.TeamTabs.IsVisible = !IsActing;
        view.TeamTabs.Classes.Set("cm-team-tabs--battle", IsBattle);
        view.DirectControlBar.IsVisible = IsActing;
        view.StageLabel.Text = LocalizationManager.Get(IsBattle ? "Battle" : "RTSMission");

        // While driving, the mouse turns the view and cannot reach the button, so show the key.
        KeyPrompts.Bind(view.CursorKeyLabel, () =>
        {
            view.CursorKeyLabel.Text = KeyHint.ForPointer("RTSCursorHint");
            view.CursorKeyLabel.IsVisible = !InputActionManager.IsTouchScreen();
        });
    }
}
