using Vantrel.Core;

namespace Nightvision.RPN;

/// <summary>Turns a camera's heat image into that of a thermal sight: coarse, tinted and grainy.</summary>
public sealed class NightvisionFeature : RenderFeature
{
    private NightvisionPass? _pass;

    /// <summary>A power of 1: the heat image is bright enough without light amplification.</summary>
    public NightvisionSettings Settings { get; init; } = new()
    {
        Power = 1,
        EffectColor = new Color(0.72f, 0.95f, 0.72f),
        Noise = { Mode = NoiseMode.Procedural, UpdateTime = 1 / 30f }
    };

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (camera.Camera.Profile == RenderProfile.Thermal)
            passes.Add(_pass ??= new NightvisionPass(Settings));
    }

    private sealed class NightvisionPass(NightvisionSettings settings) : RenderPass
    {
        private const int PassEffect = 0, PassEnlarge = 1;

        private readonly Material _material = new(Shaders.Get("Hidden/Nightvision"));

        // A separate generator: rendering must not use up random numbers of the battle.
        private readonly Rand _random = new(1);
        private Vector2 _noiseOffset;
        private float _lastUpdateTime;

        public override int Order => PassOrder.BeforePost + 30;
        public override string Name => "night vision";

        public override void Record(CommandList commands, CameraContext camera)
        {
            if (GameTime.RealNow - _lastUpdateTime >= settings.Noise.UpdateTime)
                (_noiseOffset, _lastUpdateTime) = (new Vector2(_random.Value(), _random.Value()), GameTime.RealNow);

            Int2 full = camera.Color.Size;
            settings.UpdateMaterial(_material, _noiseOffset, full);
            camera.Filter(commands, _material, PassEffect, new Int2(Reduced(full.X), Reduced(full.Y)));
            camera.Filter(commands, _material, PassEnlarge, full);
        }

        private static int Reduced(int pixels) =>
            Math.Clamp(ThermalVisionUtil.ActiveProfile is { } profile ? (int)MathF.Round(pixels * profile.resolution) : pixels / 4, 1, pixels);
    }
}
