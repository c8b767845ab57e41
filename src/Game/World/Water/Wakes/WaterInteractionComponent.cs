using System.Runtime.InteropServices;

namespace Vantrel.Core;

/// <summary>A sphere that displaces water in this frame.</summary>
/// <param name="innerMultiplier">Multiplies the depression inside the sphere and the rise around it.</param>
public readonly record struct WaterSphereInput(Vector3 position, float radius, Vector3 velocity, float weight, float innerMultiplier);

public readonly record struct WaterFoamInput(Vector3 position, float radius, float amount);

/// <param name="mesh">In world space, owned by the caller.</param>
public readonly record struct WaterStampInput(Mesh mesh, Texture? texture, float heightScale, float foamStrength);

/// <param name="speed">Growth of the radius, in m/s.</param>
public record struct WaterRingInput(Vector2 centre, float radius, float amplitude, float age, float seconds, float speed);

public record struct WaterDisturbInput(Vector3 position, float radius, float strength, float age);

public readonly record struct WaterInteractionComponentConfig(IWaterStateSource Source, WaterTuning Tuning, WaterCatalog Catalog);

/// <summary>
/// Collects the disturbances of the sea in a frame, and moves the square windows into which they are drawn with the camera.
/// Spheres, foam and stamps last a frame: add them after this component's turn. Entries beyond a list's limit are dropped.
/// </summary>
public sealed class WaterInteractionComponent : GameComponent<WaterInteractionComponentConfig>, INotPooled, IUpdatable
{
    public const int MaxSpheres = 256, MaxFoam = 128, MaxStamps = 96, MaxRings = 64, MaxDisturbs = 64, MaxCascades = 4;
    public const float DefaultInnerMultiplier = 1.55f;

    private const float CascadeStep = 4;
    private const float DefaultLead = 0.125f, SightLead = 0.5f;
    private const float DisturbSeconds = 0.6f, DisturbFoamRate = 12;

    // Scales a body's radius up a little, and its vertical velocity down.
    private const float SphereRadiusScale = 1.1f, SphereVerticalScale = 0.5f;

    /// <summary>Bodies this far outside the near window still make waves that may run into it.</summary>
    private const float WindowMargin = 40;

    private readonly List<WaterSphereInput> _spheres = [];
    private readonly List<WaterFoamInput> _foams = [];
    private readonly List<WaterStampInput> _stamps = [];
    private readonly List<WaterRingInput> _rings = [];
    private readonly List<WaterDisturbInput> _disturbs = [];

    /// <summary>Wakes of torpedoes that are gone, with their widths.</summary>
    private readonly List<(WaterWakeTrail Wake, float Width)> _leftWakes = [];
    private readonly Vector2[] _windowMin = new Vector2[MaxCascades], _windowMinPrev = new Vector2[MaxCascades];
    private WaterQualityTier _tier;

    public override int UpdateOrder => 1;
    public WaterCatalog Catalog => Config.Catalog;
    public WaterTuning Tuning => Config.Tuning;

    public IReadOnlyList<WaterSphereInput> Spheres => _spheres;
    public IReadOnlyList<WaterFoamInput> Foams => _foams;
    public IReadOnlyList<WaterStampInput> Stamps => _stamps;
    public IReadOnlyList<WaterRingInput> Rings => _rings;
    public IReadOnlyList<WaterDisturbInput> Disturbs => _disturbs;

    public EWaterInteraction Mode => _tier.interaction;
    public bool FxHalfRes => _tier.fxHalfRes;
    public int UnderwaterFx => _tier.underwaterFx;

    /// <summary>Incremented when the mode, or the resolution or size of the near window, changes. Its content is then invalid.</summary>
    public int Generation { get; private set; }
    public bool WindowValid { get; private set; }

    // The near window. Its corner is the one with the smallest x and z.
    public int Resolution => _tier.interactionResolution;
    public float Size => _tier.interactionSize;
    public float Texel => Size / Resolution;
    public Vector2 WindowMin => _windowMin[0];
    public Vector2 WindowMinPrev => _windowMinPrev[0];

    /// <summary>Long waves are simulated in larger, coarser windows around the near one.</summary>
    public int Cascades => Mode == EWaterInteraction.Sim ? Math.Clamp(Tuning.simCascades, 1, MaxCascades) : 1;

    // The wake window.
    public int WakeResolution => _tier.wakeResolution;
    public float WakeSize { get; private set; }
    public float WakeTexel => WakeSize / WakeResolution;
    public Vector2 WakeWindowMin { get; private set; }

    public float CascadeSize(int cascade) => Size * MathF.Pow(CascadeStep, cascade);
    public float CascadeTexel(int cascade) => Texel * MathF.Pow(CascadeStep, cascade);
    public Vector2 CascadeWindowMin(int cascade) => _windowMin[cascade];
    public Vector2 CascadeWindowMinPrev(int cascade) => _windowMinPrev[cascade];

    public void ApplyTier(in WaterQualityTier tier)
    {
        if (tier.interaction != Mode || tier.interactionResolution != Resolution || MathF.Abs(tier.interactionSize - Size) > 1e-6f * Size)
        {
            WindowValid = false;
            Generation++;
        }

        _tier = tier;
    }

    public void Update(float dt)
    {
        _spheres.Clear();
        _foams.Clear();
        _stamps.Clear();
        for (int i = _rings.Count - 1; i >= 0; i--)
        {
            if ((CollectionsMarshal.AsSpan(_rings)[i].age += dt) >= _rings[i].seconds)
                _rings.RemoveAt(i);
        }

        if (Mode == EWaterInteraction.None)
        {
            _disturbs.Clear();
            ForgetTorpedoWakes();
            WindowValid = false;
            return;
        }

        AgeDisturbs(dt);
        MoveWindows(Config.Source.State);
        ShowLeftWakes();
    }

    public override void OnDeactivate()
    {
        ForgetTorpedoWakes();
        base.OnDeactivate();
    }

    public void AddSphere(in WaterSphereInput sphere)
    {
        if (_spheres.Count < MaxSpheres && sphere.weight > 0 && sphere.radius >= Texel)
            _spheres.Add(sphere);
    }

    /// <summary>Adds a sphere of a hull. Its influence is greatest with its centre at the surface, and decreases above and below.</summary>
    /// <param name="weight">Relative to the tuning's weight.</param>
    public void AddBody(Vector3 position, float radius, Vector3 velocity, float weight, float innerMultiplier = DefaultInnerMultiplier)
    {
        float depth = (WaterSystem.Instance.SampleWaterHeight(position) - position.Y) / radius;
        float immersion = depth >= 0 ? MathF.Exp(-depth * depth / 4) : MathF.Sqrt(1 - MathF.Min(-depth, 1));
        velocity.Y *= SphereVerticalScale;
        AddSphere(new WaterSphereInput(position, SphereRadiusScale * radius, velocity, Tuning.sphereWeight * weight * immersion, innerMultiplier));
    }

    public void AddFoam(Vector3 position, float radius, float amount)
    {
        if (_foams.Count < MaxFoam && amount > 0)
            _foams.Add(new WaterFoamInput(position, radius, amount));
    }

    public void AddStamp(in WaterStampInput stamp)
    {
        if (_stamps.Count < MaxStamps)
            _stamps.Add(stamp);
    }

    public void AddTorpedoWake(WaterWakeTrail wake, float width)
    {
        if (wake.Overlaps(WakeWindowMin, WakeSize, width) && wake.Build(Config.Source.State.seaLevel, width, width, Tuning.wakeLength, foam: 1))
            AddStamp(new WaterStampInput(wake.Mesh!, Catalog.trailStampTexture, heightScale: 0, Tuning.wakeTorpedoFoam));
    }

    /// <summary>Takes over the wake of a torpedo that is gone, until the wake's time is up.</summary>
    public void KeepTorpedoWake(WaterWakeTrail wake, float width) => _leftWakes.Add((wake, width));

    /// <summary>Removes the wakes that torpedoes have left.</summary>
    public void ForgetTorpedoWakes()
    {
        _leftWakes.ForEach(left => left.Wake.Release(this));
        _leftWakes.Clear();
    }

    /// <summary>Removes the stamps of a mesh. Must be called before the mesh is freed.</summary>
    public void DropStamps(Mesh mesh) => _stamps.RemoveAll(stamp => stamp.mesh == mesh);

    /// <summary>Adds a splash: a ring that spreads, and in the simulation a push downwards that leaves foam.</summary>
    public void AddDisturb(Vector3 position, float strength, float radius)
    {
        if (Mode != EWaterInteraction.None && _rings.Count < MaxRings)
            _rings.Add(new WaterRingInput(new Vector2(position.X, position.Z), radius, strength * 0.5f, 0, Tuning.stampRingSeconds, Tuning.stampRingSpeed));
        if (Mode == EWaterInteraction.Sim && _disturbs.Count < MaxDisturbs)
            _disturbs.Add(new WaterDisturbInput(position, radius, strength, 0));
    }

    /// <summary>Whether a body at this position can affect the near window. Others need not be added.</summary>
    public bool InsideNearWindow(Vector3 point)
    {
        Vector2 off = Vector2.Abs(new Vector2(point.X, point.Z) - WindowMin - new Vector2(Size / 2));
        return WindowValid && MathF.Max(off.X, off.Y) < Size / 2 + WindowMargin;
    }

    /// <summary>A window reaches further ahead than behind. It moves by whole texels, or its content would blur.</summary>
    /// <param name="lead">Distance of its centre ahead of the camera, as a fraction of its size.</param>
    private static Vector2 WindowMinFor(in WaterState state, float size, float texel, float lead = DefaultLead)
    {
        Vector2 centre = new(state.cameraPosition.X, state.cameraPosition.Z), ahead = new(state.cameraForward.X, state.cameraForward.Z);
        if (ahead.LengthSquared() > 1e-4f)
            centre += Vector2.Normalize(ahead) * (size * lead);
        return WaterClipmapLayout.SnapToGrid(centre - new Vector2(size / 2), texel);
    }

    private void ShowLeftWakes()
    {
        for (int i = _leftWakes.Count - 1; i >= 0; i--)
        {
            (WaterWakeTrail wake, float width) = _leftWakes[i];
            if (wake.Age(GameTime.Now, Tuning.wakeTorpedoSeconds, Tuning.wakeLength))
            {
                AddTorpedoWake(wake, width);
                continue;
            }

            wake.Release(this);
            _leftWakes.RemoveAt(i);
        }
    }

    private void AgeDisturbs(float dt)
    {
        for (int i = _disturbs.Count - 1; i >= 0; i--)
        {
            float left = 1 - (CollectionsMarshal.AsSpan(_disturbs)[i].age += dt) / DisturbSeconds;
            (Vector3 position, float radius, float strength, _) = _disturbs[i];
            if (left <= 0)
            {
                _disturbs.RemoveAt(i);
            }
            else if (Mode == EWaterInteraction.Sim)
            {
                var push = new Vector3(0, -strength * Tuning.disturbImpulse * left, 0);
                AddSphere(new WaterSphereInput(position, MathF.Max(radius, Texel), push, Tuning.sphereWeight, DefaultInnerMultiplier));
                AddFoam(position, radius, strength * DisturbFoamRate * left);
            }
        }
    }

    private void MoveWindows(in WaterState state)
    {
        for (int cascade = 0; cascade < Cascades; cascade++)
        {
            Vector2 corner = WindowMinFor(state, CascadeSize(cascade), CascadeTexel(cascade));
            _windowMinPrev[cascade] = WindowValid ? _windowMin[cascade] : corner;
            _windowMin[cascade] = corner;
        }

        // From high above more of the sea is visible; through a sight only a narrow part ahead, but farther away.
        float closer = MathF.Max(state.magnification, 1);
        WakeSize = MathF.Min(MathF.Max(Tuning.wakeFieldSize * MathF.Sqrt(closer), 2.5f * (state.cameraPosition.Y - state.seaLevel)), Tuning.wakeFieldMaxSize);
        WakeWindowMin = WindowMinFor(state, WakeSize, WakeTexel, float.Lerp(SightLead, DefaultLead, 1 / closer));
        WindowValid = true;
    }
}
