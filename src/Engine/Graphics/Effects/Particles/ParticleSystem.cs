namespace Vantrel.Engine;

/// <summary>The numbers stand in files.</summary>
public enum ParticleSpace
{
    /// <summary>Particles stay behind when the emitter moves on.</summary>
    World = 0,
    /// <summary>Particles move and turn with the emitter.</summary>
    Emitter = 1
}

/// <summary>Which scale makes an effect larger. The numbers stand in files.</summary>
public enum ParticleScaling
{
    /// <summary>That of the whole tree.</summary>
    Tree = 0,
    /// <summary>That of its own node alone.</summary>
    Node = 1,
    None = 2
}

public enum ParticleStop
{
    /// <summary>Nothing new comes; what is there lives out its life.</summary>
    Finish,
    /// <summary>All is gone at once.</summary>
    Clear
}

/// <summary>
/// Smoke, fire, dust, sparks: many small pictures, each with a life of its own. Where nothing is drawn, time passes and
/// particles are counted, but they do not move.
/// </summary>
public sealed partial class ParticleSystem : SceneComponent
{
    /// <summary>Seconds in which it emits, or of one round if it <see cref="Loops"/>.</summary>
    public float Duration = 5;
    public bool Loops;

    /// <summary>Begins whenever its object comes into the game.</summary>
    public bool PlaysAtStart = true;

    /// <summary>Otherwise its particles stand still while no camera sees them.</summary>
    public bool SimulatesUnseen = true;
    public ParticleSpace Space;
    public ParticleScaling Scaling;

    /// <summary>At most so many live at once. Further ones are left out.</summary>
    public int MaxParticles = 1000;

    /// <summary>Seconds until it begins.</summary>
    [Stored] public EffectValue Delay;

    /// <summary>Of each particle, in seconds. This and what follows may change with the system's own time.</summary>
    [Stored] public EffectValue Lifetime = 5;

    /// <summary>In metres per second.</summary>
    [Stored] public EffectValue Speed = 5;

    /// <summary>In metres.</summary>
    [Stored] public EffectValue Size = 1;

    /// <summary>Makes particles wider or higher.</summary>
    public Vector3 Proportions = Vector3.One;

    /// <summary>In degrees, and in degrees per second.</summary>
    [Stored] public EffectValue Rotation;
    [Stored] public EffectValue Spin;

    /// <summary>1 falls like a stone, a negative value rises.</summary>
    [Stored] public EffectValue Gravity;
    [Stored] public EffectColor Tint = EffectColor.White;

    /// <summary>These multiply what is written above, for those who steer an effect.</summary>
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

    /// <summary>Something of it is still to come or to be seen.</summary>
    public bool IsPlaying => _isEmitting || Count > 0;

    /// <summary>So many particles live.</summary>
    public int Count
    {
        get
        {
            _service?.Finish();
            return _cloud.Count;
        }
    }

    internal ParticleSimulation Cloud => _cloud;

    /// <summary>The service lets it live; see <see cref="ParticleService.Wake"/>.</summary>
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

    /// <summary>As <see cref="IsPlaying"/>, for the service, which knows when its jobs are done.</summary>
    internal bool HasWork => _isEmitting || _cloud.Count > 0;

    /// <summary>Begins, or goes on after <see cref="Simulate"/>. One that emits already is left alone.</summary>
    /// <param name="withBelow">Also the systems below it in the tree.</param>
    public void Play(bool withBelow = true)
    {
        Begin();
        if (withBelow)
            ForEachBelow(static system => system.Begin());
    }

    /// <param name="how">What becomes of the particles.</param>
    /// <param name="withBelow">Also the systems below it in the tree.</param>
    public void Stop(ParticleStop how = ParticleStop.Finish, bool withBelow = true)
    {
        End(how);
        if (withBelow)
            ForEachBelow(how == ParticleStop.Clear ? static system => system.End(ParticleStop.Clear) : static system => system.End(ParticleStop.Finish));
    }

    /// <summary>Removes the particles. New ones go on coming.</summary>
    /// <param name="withBelow">Also the systems below it in the tree.</param>
    public void Clear(bool withBelow = true)
    {
        RemoveParticles();
        if (withBelow)
            ForEachBelow(static system => system.RemoveParticles());
    }

    /// <summary>Lets time pass for it alone, at once. It stands still afterwards until it is played.</summary>
    /// <param name="seconds">How much.</param>
    /// <param name="withBelow">Also the systems below it in the tree.</param>
    /// <param name="restart">Begins anew before.</param>
    public void Simulate(float seconds, bool withBelow = true, bool restart = true)
    {
        Skip(seconds, restart);
        if (withBelow)
            ForEachBelow(system => system.Skip(seconds, restart));
    }

    /// <summary>Emits particles now, playing or not.</summary>
    /// <param name="count">How many.</param>
    /// <param name="start">What they have different from others.</param>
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
