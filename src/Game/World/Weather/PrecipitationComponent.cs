/*
 * Keeps a box of falling rain and one of snow in front of the camera. OnActivate builds both
 * emitters under one root and must run before ApplyTier and Update, which use them. Update turns
 * the weather's amounts into emission rates, moves the root and passes on the wind. A change of
 * weather, time or shelter clears particles that should no longer fall, and the boxes are refilled
 * by simulation when time stands still or the camera leaves shelter.
 */
namespace Vantrel.Core;

public record struct PrecipitationComponentConfig(IWeatherStateSource Source, WeatherCatalog Catalog, Transform Root);

/// <summary>Emits rain and snow in boxes that move with the camera.</summary>
public sealed class PrecipitationComponent : GameComponent<PrecipitationComponentConfig>, INotPooled, IUpdatable
{
    public const string SoftParticlesKeyword = "_SOFTPARTICLES_ON";

    /// <summary>Particles a second at the full amount.</summary>
    private const float RainMaxRate = 2600, SnowMaxRate = 1200;
    private const float RainBoxHalfSize = 24, RainBoxBottom = -6, RainBoxHeight = 20, RainFallSpeed = 14;
    private const float SnowBoxHalfSize = 16, SnowBoxBottom = -4, SnowBoxHeight = 14, SnowBoxHeightLow = 8, SnowFallSpeed = 1.2f;

    /// <summary>Distance of the boxes ahead of the camera: particles behind it would be wasted.</summary>
    private const float ForwardOffset = 6.4f;

    /// <summary>While time stands still, the particles are recreated when their boxes have moved this far.</summary>
    private const float StillReach = 8;

    /// <summary>Metres per second at a wind speed of 1.</summary>
    private const float RainDrift = 8, SnowDrift = 4;

    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap"), SoftParticlesEnabled = ShaderProperty.Id("_SoftParticlesEnabled");

    private SceneObject _root = null!;
    private PrecipitationEmitter _rain = null!, _snow = null!;
    private float _particleScale = 1;
    private Vector3 _filledAt;
    private int _lastVersion = -1;
    private bool _wasSheltered;

    public override int UpdateOrder => ComponentOrder.Visual;

    public override void OnActivate()
    {
        _root = Scene.Create("WeatherPrecipitation", Config.Root);
        _rain = new PrecipitationEmitter(Create("Rain", Config.Catalog.rainTexture, RainFallSpeed, static rain =>
        {
            (rain.Size, rain.Tint) = (new EffectValue(0.045f, 0.09f), Color.White with { A = 0.72f });
            (rain.Look.Form, rain.Look.Length, rain.Look.LengthPerSpeed) = (ParticleForm.Stretched, 2, 0.05f);
        }), RainMaxRate, RainFallSpeed, RainDrift);
        _snow = new PrecipitationEmitter(Create("Snow", Config.Catalog.snowTexture, SnowFallSpeed, static snow =>
        {
            // The particles are large, since each is a picture of many flakes.
            (snow.Size, snow.Tint) = (new EffectValue(0.8f, 1.2f), Color.White with { A = 0.95f });
            (snow.Rotation, snow.Spin) = (new EffectValue(0, 360), new EffectValue(-25, 25));
        }), SnowMaxRate, SnowFallSpeed, SnowDrift);
        Configure(particleScale: 1, hasDetail: true, isSoft: true);
    }

    public void ApplyTier(in WeatherQualityTier tier) => Configure(tier.particleScale, tier.precipitationDetail, tier.softPrecipitation);

    public void Update(float dt)
    {
        ref readonly WeatherState state = ref Config.Source.State;
        bool wasSet = _lastVersion != Config.Source.StateVersion;
        _lastVersion = Config.Source.StateVersion;
        bool isSheltered = WeatherSystem.Instance.IsEyeSheltered, isBackOutside = _wasSheltered && !isSheltered;
        // Entering or leaving shelter counts as a change too, so that drops already in the air
        // vanish under a roof.
        wasSet |= isSheltered != _wasSheltered;
        _wasSheltered = isSheltered;
        float amount = isSheltered ? 0 : state.precipitationFactor * _particleScale;
        _rain.SetAmount(amount * state.rain, clearsIfDry: wasSet);
        _snow.SetAmount(amount * state.snow, clearsIfDry: wasSet);
        // Comes after SetAmount, so that the rates still reach 0. The root stays where it was
        // while nothing falls.
        if (amount * state.Precipitation <= 0)
            return;

        if (WeatherSystem.GameCamera?.Transform is { } eye)
        {
            // Looking straight up or down leaves almost no horizontal part, and normalising a zero
            // vector would give NaN. The boxes are then centred on the camera without an offset.
            Vector3 ahead = eye.Forward with { Y = 0 };
            _root.Transform.Position = eye.Position + (ahead.LengthSquared() > 0.0001f ? Vector3.Normalize(ahead) * ForwardOffset : Vector3.Zero);
        }

        _rain.SetWind(state.windDirection * state.windSpeed);
        _snow.SetWind(state.windDirection * state.windSpeed);

        // While time stands still, nothing falls into the picture. Particles are recreated instead, so that photos show rain from anywhere.
        bool isFar = Vector3.DistanceSquared(_root.Transform.Position, _filledAt) > StillReach * StillReach;
        // While time runs, this follows the root, so distance builds up at a standstill alone.
        // Steps of 3 m then give 3, 6 and 9, and the third one refills the boxes.
        if (dt > 0 || wasSet || isFar)
            _filledAt = _root.Transform.Position;
        // && binds before ||, so coming back outside refills even while time runs, since the
        // particles were cleared on the way in. Rates, position and wind are already set, as Fill
        // simulates with them.
        if (isBackOutside || dt == 0 && (wasSet || isFar))
        {
            _rain.Fill();
            _snow.Fill();
        }
    }

    public override void OnDeactivate()
    {
        _root.Destroy();
        base.OnDeactivate();
    }

    private ParticleSystem Create(string name, Texture? picture, float fallSpeed, Action<ParticleSystem> shape) =>
        Scene.Create(name, _root.Transform).Add<ParticleSystem>(system =>
        {
            (system.Loops, system.Speed, system.Shape.Kind, system.Look.SortingOffset) = (true, 0, ParticleShapeKind.Box, 10);
            // The start speed is 0, so the fall comes from this velocity. Configure computes the
            // lifetime from the same speed.
            system.Motion.Velocity = new ParticleVector { Y = -fallSpeed };
            if (Shaders.Find(Config.Catalog.precipitationShader) is { } shader)
            {
                system.Look.Material = new Material(shader) { Name = $"Orvel{name}" };
                system.Look.Material.Set(BaseMap, picture);
            }

            shape(system);
        });

    private void Configure(float particleScale, bool hasDetail, bool isSoft)
    {
        _particleScale = particleScale;
        _rain.Configure(RainBoxHalfSize, RainBoxBottom, RainBoxHeight, particleScale, isSoft);
        _snow.Configure(SnowBoxHalfSize, SnowBoxBottom, hasDetail ? SnowBoxHeight : SnowBoxHeightLow, particleScale, isSoft);
        // Without detail, the snow has no swirl and its box is 8 m high instead of 14, which also
        // shortens its lifetime.
        _snow.System.Motion.Noise = hasDetail ? new ParticleNoise { Strength = 0.6f, Size = 1 / 0.35f, Drift = 0.4f } : null;
    }

    /// <summary>The emitter of rain or snow.</summary>
    private sealed class PrecipitationEmitter(ParticleSystem system, float maxRate, float speed, float drift)
    {
        private const int MinParticles = 64;

        /// <summary>Lifetime and particle limit are a little more than a vertical fall needs.</summary>
        private const float Margin = 1.1f;

        private float _rate = -1;

        public ParticleSystem System => system;

        public void Configure(float halfSize, float bottom, float height, float particleScale, bool isSoft)
        {
            // Time to fall through the box, plus a tenth. Rain gets 20 / 14 * 1.1, about 1.57 s;
            // snow in the high box gets 14 / 1.2 * 1.1, about 12.8 s.
            float lifetime = height / speed * Margin;
            system.Transform.LocalPosition = new Vector3(0, bottom + height / 2, 0);
            system.Shape.Size = new Vector3(2 * halfSize, height, 2 * halfSize);
            system.Lifetime = lifetime;
            // Rate times lifetime is the number alive at once. Rain at scale 1 gets 2600 * 1.571 *
            // 1.1, rounded up to 4495.
            system.MaxParticles = Math.Max((int)MathF.Ceiling(maxRate * particleScale * lifetime * Margin), MinParticles);
            system.Look.Material?.Set(SoftParticlesEnabled, isSoft ? 1 : 0);
            system.Look.Material?.SetKeyword(SoftParticlesKeyword, isSoft);
            // Makes the next SetAmount write its rate, even if that is 0.
            _rate = -1;
        }

        /// <param name="clearsIfDry">If the amount is 0, removes the particles at once instead of letting them fall.</param>
        public void SetAmount(float amount, bool clearsIfDry)
        {
            float rate = MathF.Max(amount * maxRate, 0);
            // Changes of up to 1 particle a second are skipped, but measured from the last rate
            // written, so small steps add up: after 1300, 1300.8 is skipped and 1301.2 is written.
            // A drop to 0 is written however small it is.
            if (rate > 0 ? MathF.Abs(rate - _rate) > 1 : _rate != 0)
                system.Emission.PerSecond = _rate = rate;
            if (rate == 0 && clearsIfDry)
                system.Clear();
        }

        /// <summary>Prewarms the emitter.</summary>
        public void Fill()
        {
            // One full lifetime brings the box to the density that steady emission would keep.
            system.Simulate(system.Lifetime.High);
            system.Play();
        }

        /// <summary>
        /// The wind's Y is the world's Z. The vertical speed is left alone, so the lifetime still
        /// fits the fall.
        /// </summary>
        public void SetWind(Vector2 wind) => (system.Motion.Velocity!.X, system.Motion.Velocity.Z) = (wind.X * drift, wind.Y * drift);
    }
}
