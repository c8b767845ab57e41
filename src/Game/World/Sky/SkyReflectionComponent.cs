/*
 * Keeps a picture of the sky from its own probe as the atmosphere's reflection, in place of the
 * scene's other probes. Each quarter tick looks for a change of weather or of the camera's place
 * relative to the clouds, installs a finished picture, then decides whether to render another. A
 * change owes two pictures, the first without waiting for the interval; otherwise a new one needs
 * enough movement of the sun. Deactivation enables the other probes again.
 */
namespace Vantrel.Core;

public record struct SkyReflectionComponentConfig(IWeatherStateSource Source);

/// <summary>Renders the sky into a reflection probe, and again when it has changed enough.</summary>
public sealed class SkyReflectionComponent : GameComponent<SkyReflectionComponentConfig>, INotPooled, IQuarterTickable, IUnscaledTick
{
    public const float SkyMinInterval = 4, SkyElevationStep = 1.5f;
    public const int SkyWarmupTicks = 2, DefaultSkySize = 128;

    /// <summary>Pictures rendered after a change of the sky: the clouds take a second or two to follow it, so one is not enough.</summary>
    private const int PicturesOfAChange = 2;

    /// <summary>
    /// Holds only probes that were enabled before, so that those already off stay off afterwards.
    /// </summary>
    private readonly List<ReflectionProbe> _disabledProbes = [];
    private ReflectionProbe _probe = null!;
    private Atmosphere _air = null!;
    private (int Version, bool IsAbove, bool IsInside) _seen;
    private float _skyTimer, _skyElevation, _minInterval = SkyMinInterval;
    private int _picturesOwed, _warmupTicks;

    public override int UpdateOrder => 220;

    private (int, bool, bool) Situation => (Config.Source.StateVersion, Config.Source.State.cameraAboveCloudLayer, Config.Source.State.cloudInsideFactor > 0.5f);

    public override void OnActivate()
    {
        RealtimeReflection.Request(ERealtimeReflectionReader.WeatherSky, true);
        _air = Entity.Get<SkyLightingComponent>()!.Air;
        _probe = Scene.Create("OrvelSkyReflection", transform).Add<ReflectionProbe>(static probe =>
            (probe.Resolution, probe.Hdr, probe.IsSpread) = (DefaultSkySize, !GameDataManager.isMobile, !GameDataManager.isMobile));
        NoteChange();
    }

    public void ApplyTier(in WeatherQualityTier tier)
    {
        _minInterval = tier.reflectionInterval > 0 ? tier.reflectionInterval : SkyMinInterval;
        int size = tier.reflectionSize <= 0 ? DefaultSkySize : ClosestPowerOfTwo(Math.Clamp(tier.reflectionSize, 32, 512));
        // A new size owes one picture, but leaves the timer alone, so it may have to wait for the
        // interval.
        if (_probe.Resolution != size)
            (_probe.Resolution, _picturesOwed) = (size, Math.Max(_picturesOwed, 1));

        // Rounds up from one and a half times a power of two: 96 * 4 / 3 = 128 gives 128, but 95
        // gives 126 and so 64.
        static int ClosestPowerOfTwo(int number) => 1 << int.Log2(number * 4 / 3);
    }

    public void QuarterTick(float interval)
    {
        if (_seen != Situation)
            NoteChange();
        // Holds the debt at its full value during a blend, so pictures follow at the minimum
        // interval and two more come after its end.
        if (Config.Source.IsBlending)
            _picturesOwed = PicturesOfAChange;
        _warmupTicks++;
        _skyTimer += interval;
        if (_probe.IsRendering)
            return;

        if (_probe.Texture is { } picture && _air.Reflection != picture)
            Install(picture);
        float elevation = Config.Source.State.solarElevation;
        // The counter was raised above, so the third tick is the first that can render. The sun's
        // movement is measured from the last picture, so slow changes add up.
        if (_warmupTicks <= SkyWarmupTicks || _skyTimer < _minInterval || _picturesOwed == 0 && MathF.Abs(elevation - _skyElevation) <= SkyElevationStep)
            return;

        if (WeatherSystem.GameCamera is { } camera)
            _probe.Transform.Position = camera.Transform.Position;
        _probe.Render();
        (_skyTimer, _skyElevation, _picturesOwed) = (0, elevation, Math.Max(_picturesOwed - 1, 0));
    }

    public override void OnDeactivate()
    {
        RealtimeReflection.Request(ERealtimeReflectionReader.WeatherSky, false);
        _air.Reflection = null;
        foreach (ReflectionProbe probe in _disabledProbes.Where(static probe => probe.Exists()))
            probe.Enabled = true;
        _disabledProbes.Clear();
        _probe.Object.Destroy();
        base.OnDeactivate();
    }

    /// <summary>
    /// The largest float counts as a wait that is over, and adding a tick's interval doesn't change
    /// it.
    /// </summary>
    private void NoteChange() => (_seen, _skyTimer, _picturesOwed) = (Situation, float.MaxValue, PicturesOfAChange);

    private void Install(Texture picture)
    {
        _air.Reflection = picture;
        // The others are turned off only once a picture exists, and just once while the list has
        // entries.
        if (_disabledProbes.Count > 0)
            return;

        Scene.Collect(_disabledProbes);
        _disabledProbes.RemoveAll(probe => probe == _probe || !probe.Enabled);
        _disabledProbes.ForEach(static probe => probe.Enabled = false);
    }
}
