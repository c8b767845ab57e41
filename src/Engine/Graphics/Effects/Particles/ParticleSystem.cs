namespace Vantrel.Engine;

/// <summary>The numbers are stored in files, so they must not change.</summary>
public enum ParticleSpace
{
    /// <summary>World space: particles stay behind when the emitter moves on.</summary>
    World = 0,
    /// <summary>Local space: particles move and turn with the emitter.</summary>
    Emitter = 1
}

/// <summary>Which scale applies to an effect. The numbers are stored in files, so they must not change.</summary>
public enum ParticleScaling
{
    /// <summary>The scale of the whole tree.</summary>
    Tree = 0,
    /// <summary>The scale of the system's own node alone.</summary>
    Node = 1,
    None = 2
}

public enum ParticleStop
{
    /// <summary>Nothing new is emitted; living particles stay until their end.</summary>
    Finish,
    /// <summary>All particles disappear at once.</summary>
    Clear
}

/// <summary>
/// Particle system for smoke, fire, dust and sparks: many small quads or meshes, each with a life of its own. Where nothing is drawn, time
/// passes and particles are counted, but they do not move.
/// </summary>
public sealed partial class ParticleSystem : SceneComponent
{
    /// <summary>Seconds of emission, or of one round if the system <see cref="Loops"/>.</summary>
    public float Duration = 5;
    public bool Loops;

    /// <summary>Whether the system starts whenever its object is added to the scene or enabled.</summary>
    public bool PlaysAtStart = true;

    /// <summary>Whether the particles also move while no camera sees them.</summary>
    public bool SimulatesUnseen = true;
    public ParticleSpace Space;
    public ParticleScaling Scaling;

    /// <summary>Greatest number of living particles. Further ones are not emitted.</summary>
    public int MaxParticles = 1000;

    /// <summary>Seconds until the emission begins.</summary>
    [Stored] public EffectValue Delay;

    /// <summary>Lifetime of each particle, in seconds. This and most values below may change with the system's own time.</summary>
    [Stored] public EffectValue Lifetime = 5;

    /// <summary>In metres per second.</summary>
    [Stored] public EffectValue Speed = 5;

    /// <summary>In metres.</summary>
    [Stored] public EffectValue Size = 1;

    /// <summary>Factors on the width, height and depth of particles.</summary>
    public Vector3 Proportions = Vector3.One;

    /// <summary>Angle in degrees, and its change in degrees per second.</summary>
    [Stored] public EffectValue Rotation;
    [Stored] public EffectValue Spin;

    /// <summary>Factor on gravity: 1 falls like a stone, a negative value rises.</summary>
    [Stored] public EffectValue Gravity;
    [Stored] public EffectColor Tint = EffectColor.White;

    /// <summary>Factors on the particles' values at birth, for code that controls an effect.</summary>
    [NotStored] public float LifetimeScale = 1, SpeedScale = 1, SizeScale = 1;

    public ParticleEmission Emission = new();
    public ParticleShape Shape = new();
    public ParticleMotion Motion = new();
    public ParticleAgeing Ageing = new();
    public ParticleLook Look = new();
    public ParticleCollision? Collision;
    public ParticleTrail? Trail;
    public ParticleSubEmitter[] Children = [];

    private readonly ParticleSimulation _cloud;
    private ParticleService? _service;
    private ParticleItems? _items;

    public ParticleSystem() => _cloud = new ParticleSimulation(this);

    /// <summary>Whether the system emits or has living particles.</summary>
    public bool IsPlaying => _isEmitting || Count > 0;

    /// <summary>Number of living particles.</summary>
    public int Count
    {
        get
        {
            _service?.Finish();
            return _cloud.Count;
        }
    }

    internal ParticleSimulation Cloud => _cloud;

    /// <summary>Whether the service updates the system; see <see cref="ParticleService.Wake"/>.</summary>
    internal bool IsAwake
    {
        get;
        set
        {
            field = value;
            if (!value)
                _items?.Leave();
        }
    }

    /// <summary>Like <see cref="IsPlaying"/>, but without waiting for jobs. For the service, which knows when they are done.</summary>
    internal bool HasWork => _isEmitting || _cloud.Count > 0;

    /// <summary>Starts the system, or continues it after <see cref="Simulate"/>. A system that is emitting is left alone.</summary>
    /// <param name="withBelow">Also starts the systems below it in the tree.</param>
    public void Play(bool withBelow = true)
    {
        Begin();
        if (withBelow)
            ForEachBelow(static system => system.Begin());
    }

    /// <param name="how">What happens to the living particles.</param>
    /// <param name="withBelow">Also stops the systems below it in the tree.</param>
    public void Stop(ParticleStop how = ParticleStop.Finish, bool withBelow = true)
    {
        End(how);
        if (withBelow)
            ForEachBelow(how == ParticleStop.Clear ? static system => system.End(ParticleStop.Clear) : static system => system.End(ParticleStop.Finish));
    }

    /// <summary>Removes the particles. The emission continues.</summary>
    /// <param name="withBelow">Also clears the systems below it in the tree.</param>
    public void Clear(bool withBelow = true)
    {
        RemoveParticles();
        if (withBelow)
            ForEachBelow(static system => system.RemoveParticles());
    }

    /// <summary>Advances the system at once. Afterwards it emits nothing until it is played.</summary>
    /// <param name="seconds">The time to simulate.</param>
    /// <param name="withBelow">Also advances the systems below it in the tree.</param>
    /// <param name="restart">Starts from the beginning first.</param>
    public void Simulate(float seconds, bool withBelow = true, bool restart = true)
    {
        Skip(seconds, restart);
        if (withBelow)
            ForEachBelow(system => system.Skip(seconds, restart));
    }

    /// <summary>Emits particles now, whether the system is playing or not.</summary>
    /// <param name="count">Number of particles.</param>
    /// <param name="start">Values that differ from those of the system.</param>
    public void Emit(int count, in ParticleStart start = default)
    {
        _service?.Finish();
        for (int i = 0; i < count; i++)
            Spawn(Vector3.Zero, 0, start);
    }

    protected override void OnEnabled()
    {
        _service = Object.Host.Service<ParticleService>();
        _lastPosition = Transform.Position;
        if (PlaysAtStart)
            Begin();
    }

    protected override void OnDisabled()
    {
        End(ParticleStop.Clear);
        _service!.Remove(this);
        _service = null;
    }

    private void ForEachBelow(Action<ParticleSystem> call)
    {
        foreach (Transform child in Transform.ChildList)
            Visit(child.Object, call);

        static void Visit(SceneObject node, Action<ParticleSystem> call)
        {
            foreach (SceneComponent component in node.ComponentList)
            {
                if (component is ParticleSystem { IsWorking: true } system)
                    call(system);
            }

            foreach (Transform child in node.Transform.ChildList)
                Visit(child.Object, call);
        }
    }
}
