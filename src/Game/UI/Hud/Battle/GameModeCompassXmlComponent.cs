/*
 * Passes the camera's direction to the compass strip each frame, and the width of the surrounding
 * border whenever that changes. The strip needs the width to turn degrees into pixels.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Turns the compass with the player's view. Phones and tablets have no room for it.</summary>
public sealed class GameModeCompassXmlComponent : GameModeXmlComponent, IUpdatable
{
    private Control _wrap = null!;
    private bool _enabled;

    public override void OnActivate()
    {
        _wrap = view.CompassStrip.FindLogicalAncestorOfType<Border>()!;
        _enabled = GameModeManager.HasActiveGameMode && !GameDataManager.isMobile;
        _wrap.IsVisible = _enabled;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => _wrap.SizeChanged += OnWindowSized, () => _wrap.SizeChanged -= OnWindowSized);
    }

    public void Update(float dt)
    {
        // The order matters: _enabled is true only if a game mode was active on activation, and it
        // is tested before the manager is used.
        if (_enabled && HudVisibilityPolicy.ShowChrome(GameModeManager.Instance.HudContext.Get()) && CamManager.Instance.GetGameCamera() is { } camera)
            view.CompassStrip.SetHeading(HeadingOf(camera.Transform.Forward));
    }

    private void OnWindowSized(object? sender, SizeChangedEventArgs e) => view.CompassStrip.SetWindow(e.NewSize.Width);

    /// <summary>
    /// Forward along +Z gives 0 and along +X 90; along -X, Atan2 gives -90, which becomes 270.
    /// </summary>
    private static float HeadingOf(Vector3 forward)
    {
        float degrees = MathF.Atan2(forward.X, forward.Z) * Turn.ToDegrees;
        return degrees < 0 ? degrees + 360 : degrees;
    }
}
