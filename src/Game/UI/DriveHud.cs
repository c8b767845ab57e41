/*
 * Opens a small overlay when the component is created, updates its speed and frame rate after each
 * frame, and closes it on removal. Speed is pulled through a delegate, while the hints are copied
 * once at creation, so both setters differ in when they take effect.
 */
using Avalonia.Controls;
using Vantrel.Engine;

namespace Vantrel.Core;

/// <summary>Shows speed, frame rate and a line of key hints over a test drive.</summary>
public sealed class DriveHud : SceneComponent
{
    private const float SecondsPerRate = 0.5f;

    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/drive_ui.axaml");

    private readonly DriveHud_ViewBinding _view = new();
    private UiHost _ui = null!;
    /// <summary>
    /// No rounded absolute speed is negative, so the first frame writes the label even at
    /// standstill.
    /// </summary>
    private int _shownSpeed = int.MinValue;
    private float _seconds;
    private int _frames;

    /// <summary>Asked each frame, in kilometres per hour; astern is negative.</summary>
    public Func<float>? Speed { get; set; }

    /// <summary>As in "W A S D drive   Space brake".</summary>
    public string Hints { get; set; } = "";

    protected override void OnCreated()
    {
        _ui = SceneHost.Current.Service<UiService>().Ui;
        _view.BindView(Markup.Build());
        _view.Hints!.Text = Hints;
        _ui.Open(_view.root, UiBand.Vehicle, 0);
    }

    protected override void OnLateFrame(float dt)
    {
        ShowSpeed();
        CountFrame(GameTime.RealDelta);
    }

    protected override void OnRemoved() => _ui.Close(_view.root);

    private void ShowSpeed()
    {
        // Shows size without direction: -12.6 becomes 13. Without a delegate the speed is 0.
        int speed = (int)MathF.Round(MathF.Abs(Speed?.Invoke() ?? 0));
        if (speed == _shownSpeed)
            return;

        _shownSpeed = speed;
        _view.Speed!.Text = speed.ToString();
    }

    private void CountFrame(float dt)
    {
        _frames++;
        _seconds += dt;
        if (_seconds < SecondsPerRate)
            return;

        // Divides by the time that really passed, as the last frame overshoots the half second: 10
        // frames in 0.52 s show 19, not 20.
        _view.FrameRate!.Text = $"FPS: {_frames / _seconds:0}";
        _frames = 0;
        _seconds = 0;
    }
}

public sealed class DriveHud_ViewBinding : UdocUIViewResource
{
    public TextBlock? FrameRate;
    public TextBlock? Speed;
    public TextBlock? Hints;
}
