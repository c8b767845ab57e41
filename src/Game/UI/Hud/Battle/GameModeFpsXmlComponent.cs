/*
 * Counts frames in Update and about once a second shows their average rate, coloured by how low it
 * is. QuarterTick renews the memory text about every ten seconds. The two meet in _ramStr, which
 * Update appends to the label, so new memory figures appear with the next frame rate.
 */
using Avalonia.Media;
using GameColor = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Frame rate and memory use.</summary>
public sealed class GameModeFpsXmlComponent : GameModeXmlComponent, IUpdatable, IQuarterTickable
{
    private const double UpdateInterval = 1;
    private const double MemoryInterval = 10;
    private const long BytesPerMegabyte = 1 << 20;

    private static readonly IImmutableBrush ColorGreen = HudColors.Brush(new GameColor(0.4f, 1, 0.4f, 0.8f));
    private static readonly IImmutableBrush ColorYellow = HudColors.Brush(new GameColor(1, 1, 0.2f, 0.8f));
    private static readonly IImmutableBrush ColorRed = HudColors.Brush(new GameColor(1, 0.3f, 0.3f, 0.8f));
    private static readonly IImmutableBrush ColorOrange = HudColors.Brush(new GameColor(1, 0.6f, 0.2f, 0.8f));

    private double _lastRefreshTime;
    private double _lastMemoryRefreshTime;
    private int _frames;
    private string _fpsLabel = "";
    private string _ramLabel = "";
    private string _ramStr = "";

    /// <summary>Starts the first interval now: it must not include the time before the battle.</summary>
    public override void OnActivate() => _lastRefreshTime = GameTime.RealNow;

    public override void BindL10n()
    {
        _fpsLabel = LocalizationManager.Get("FPS");
        _ramLabel = LocalizationManager.Get("RAM");
        view.FpsLabel.Text = _fpsLabel;
    }

    public void Update(float dt)
    {
        _frames++;
        double now = GameTime.RealNow;
        if (_lastRefreshTime + UpdateInterval >= now)
            return;

        // Divides by the time that really passed, not by the nominal interval: 63 frames in 1.05 s
        // are 60 per second.
        float fps = (float)(_frames / (now - _lastRefreshTime));
        _frames = 0;
        _lastRefreshTime = now;
        view.FpsLabel.Text = $"{LocalizationManager.Label(_fpsLabel, $"{MathF.Round(fps):0}")} {_ramStr}";
        view.FpsLabel.Foreground = ColorOf(fps);
    }

    public void QuarterTick(float interval)
    {
        double now = GameTime.RealNow;
        // While the text is still empty, the interval is ignored, so the first tick fills it.
        if (_lastMemoryRefreshTime + MemoryInterval >= now && _ramStr.Length > 0)
            return;

        _lastMemoryRefreshTime = now;
        // Managed heap, then the working set of the whole process, both cut to whole megabytes.
        // Passing false avoids waiting for a garbage collection.
        _ramStr = LocalizationManager.Label(_ramLabel, $"{GC.GetTotalMemory(forceFullCollection: false) / BytesPerMegabyte}/{Environment.WorkingSet / BytesPerMegabyte}");
    }

    private static IImmutableBrush ColorOf(float fps)
    {
        // With automatically lowered quality, the frame rate no longer tells whether the settings suit the machine.
        if (CommonDataManager.Instance.GetBaseGraphic().isAdaptiveDegraded)
            return ColorOrange;

        // Tests the unrounded rate: 24.8 is displayed as 25 but is still yellow.
        return fps switch { < 15 => ColorRed, < 25 => ColorYellow, _ => ColorGreen };
    }
}
