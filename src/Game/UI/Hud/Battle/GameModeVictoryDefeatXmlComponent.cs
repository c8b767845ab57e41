/*
 * Shows victory or defeat when the result event arrives, frees the mouse, and leaves the battle
 * after the player presses the exit button. The `_isResultVisible` flag ties the steps together:
 * OnResult sets it, Next clears it and starts the fade, and Leave hides the overlay and exits the
 * mode once the fade time is over.
 */
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Result screen of the battle, with the exit button.</summary>
public sealed class GameModeVictoryDefeatXmlComponent : GameModeXmlComponent
{
    private const string VictoryAccentClass = "gm-victory-accent";
    private const string DefeatAccentClass = "gm-defeat-accent";
    private const string ResultVisibleClass = "gm-result-overlay--visible";
    private const int FadeMs = 500;

    /// <summary>
    /// Guards both ways: a repeated result event updates the labels without replaying the sound,
    /// and a second press of the button does not schedule another exit.
    /// </summary>
    private bool _isResultVisible;

    public override void AddListeners()
    {
        base.AddListeners();
        view.NextButton.Click += OnNextClicked;
        Listen<ModeShowVictoryOrDefeatEvent>(OnResult);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // The unlock added in OnResult stays in force through Next and Leave, and ends here.
        MouseLockManager.Instance.RemoveUnLock(this);
    }

    private void OnResult(ModeShowVictoryOrDefeatEvent result)
    {
        view.VictoryLabel.IsVisible = result.IsVictory;
        view.DefeatLabel.IsVisible = !result.IsVictory;
        view.ResultAccent.Classes.Set(VictoryAccentClass, result.IsVictory);
        view.ResultAccent.Classes.Set(DefeatAccentClass, !result.IsVictory);
        if (_isResultVisible)
            return;

        _isResultVisible = true;
        InterfaceSounds.Play(result.IsVictory ? InterfaceSounds.Victory : InterfaceSounds.Defeat);
        view.ResultOverlay.IsVisible = true;
        // The class is set after the overlay has become visible, so that the fade has a visible
        // start. The flag is read at that moment, so a press of the button in between is not
        // undone.
        view.ResultOverlay.After(0, () => view.ResultOverlay.Classes.Set(ResultVisibleClass, _isResultVisible));
        MouseLockManager.Instance.AddUnLock(this);
    }

    private void OnNextClicked(object? sender, RoutedEventArgs e) => Next();

    private void Next()
    {
        if (!_isResultVisible)
            return;

        _isResultVisible = false;
        view.ResultOverlay.Classes.Set(ResultVisibleClass, false);
        view.ResultOverlay.After(FadeMs, Leave);
    }

    private void Leave()
    {
        view.ResultOverlay.IsVisible = false;
        GameModeManager.Instance.ExitGameMode();
    }
}
