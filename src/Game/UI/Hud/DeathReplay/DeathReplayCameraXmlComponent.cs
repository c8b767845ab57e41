using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Lets the player skip the killcam: with a key, or on a touch screen with a button.</summary>
public sealed class DeathReplayCameraXmlComponent : DeathReplayXmlComponent
{
    /// <summary>
    /// In seconds. The key is ignored for this time: it also jumps and drops
    /// bombs, so the player may be pressing it when the vehicle is destroyed.
    /// </summary>
    private const float SkipLockoutSeconds = 1;

    private DeathCameraController? _cameraController;
    private float _shownAt;

    private static InputAction Key => InputActionManager.Instance.menuControl.DeathCamera.Skip;

    public void SetCamera(DeathCameraController killcam) => _cameraController = killcam;

    public override void OnActivate()
    {
        _shownAt = GameTime.RealNow;
        view.NextButton.IsVisible = InputActionManager.IsTouchScreen();
        view.ShortKeyToSkipLabel.IsVisible = !view.NextButton.IsVisible;
    }

    public override void BindL10n() => KeyPrompts.Bind(view.ShortKeyToSkipLabel, () => view.ShortKeyToSkipLabel.Text = InputActionManager.Instance.IsGamePadInHand.Get()
        ? LocalizationManager.Label(Key.GetCertainDisplayString(), LocalizationManager.Get("Skip"))
        : LocalizationManager.Get("SkipDeathReplayShortKey"));

    public override void AddListeners()
    {
        base.AddListeners();
        view.NextButton.Click += OnNextClicked;
        ListenToKey(Key, _ => OnKeyPressed());
    }

    private void OnKeyPressed()
    {
        if (GameTime.RealNow - _shownAt >= SkipLockoutSeconds)
            _cameraController?.Skip();
    }

    private void OnNextClicked(object? sender, RoutedEventArgs e) => _cameraController?.Skip();
}
