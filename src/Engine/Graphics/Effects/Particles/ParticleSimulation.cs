using System.Runtime.Intrinsics;

namespace Vantrel.Engine;

/// <summary>
/// Simulates the particles of one system. This may run as a job, so the scene's thread must not touch them between
/// <see cref="ParticleService.OnRender"/> and <see cref="ParticleService.Finish"/>.
/// </summary>
internal sealed partial class ParticleSimulation(ParticleSystem system)
{
    private Particle[] _items = [];
    private int _count;
    private int _turn;

    /// <summary>Input for <see cref="Run"/>, set before each call.</summary>
    public ParticleFrame Frame;

    public int Count => _count;

    /// <summary>Null until the first particle has a ribbon.</summary>
    public ParticleTrails? Trails { get; private set; }

    /// <summary>Deaths and collisions of particles, if the system has sub-emitters.</summary>
    public List<(ParticleMoment Moment, Particle Particle)> Events { get; } = [];

    public void Add(in Particle particle)
    {
        if (_count == _items.Length)
            Array.Resize(ref _items, Math.Max(4, _count * 2));
        _items[_count++] = particle;
    }

    /// <summary>Index of a new ribbon, for a new particle.</summary>
    public int TakeTrail() => (Trails ??= new ParticleTrails()).Take();

    public void Clear()
    {
        _count = 0;
        RecordCount = 0;
        Events.Clear();
        Trails?.Clear();
    }

    /// <summary>Simulates a frame and, if it is drawn, writes its instance records.</summary>
    public void Run()
    {
        for (int i = 0; i < Frame.Steps; i++)
            Step(Frame.Delta / Frame.Steps);
        if (Frame.IsDrawn)
            MakeRecords();
    }

    /// <summary>Lets particles bounce off what they would fly through.</summary>
    public void Collide(ParticleCollision collision, float dt)
    {
        // The particles take turns. Each is tested as far ahead as it flies until its next turn.
        int between = collision.FramesBetween;
        float time = dt * between;
        _turn++;
        for (int i = 0; i < _count; i++)
        {
            if ((i + _turn) % between != 0)
                continue;

            ref Particle p = ref _items[i];
            Vector3 move = (p.Velocity + Frame.Gravity * time) * time;
            float length = move.Length();
            if (length < 1e-5f || !Physics.Raycast(ToWorld(p.Position), Vector3.Transform(move / length, Frame.Turn), out RayHit hit, length, collision.Layers))
                continue;

            // Take off the speed that gravity will add in this time, or particles at rest would sink in.
            Vector3 normal = Vector3.Transform(hit.Normal, Quaternion.Conjugate(Frame.Turn));
            float towards = Vector3.Dot(p.Velocity, normal), fall = Vector3.Dot(Frame.Gravity, normal) * time;
            Vector3 along = p.Velocity - normal * towards;
            p.Velocity = along * (1 - collision.Friction) - normal * (towards * collision.Bounce + MathF.Min(0, fall));
            p.Age += collision.LifeLoss / p.AgeRate;
            if (system.Children.Length > 0)
                Events.Add((ParticleMoment.Collision, p));
        }
    }

    private Vector3 ToWorld(Vector3 position) => Frame.IsLocal ? Vector3.Transform(position, Frame.Turn) + Frame.Origin : position;

    // Hot path with thousands of particles a frame: features that most systems do not have are checked once, before the loop.
    private void Step(float dt)
    {
        ParticleMotion motion = system.Motion;
        EffectValue drag = motion.Drag, spin = system.Ageing.Spin;
        bool hasWind = motion.Force is not null || motion.Noise is not null || motion.Velocity is not null;
        bool tellsDeaths = system.Children.Length > 0;
        int kept = 0;
        Span<Particle> items = _items.AsSpan(0, _count);
        for (int i = 0; i < items.Length; i++)
        {
            ref Particle p = ref items[i];
            p.Age += dt;
            float age = p.Age * p.AgeRate;
            if (age >= 1)
            {
                if (tellsDeaths)
                    Events.Add((ParticleMoment.Death, p));
                Trails?.Return(p.Trail);
                continue;
            }

            if (Frame.IsDrawn && age > 0)
            {
                // Particles born in the middle of the step have had less time.
                float step = MathF.Min(dt, p.Age);
                Vector3 force = Frame.Gravity, drift = Vector3.Zero;
                if (hasWind)
                    AddWind(motion, p, age, ref force, ref drift);
                p.Velocity = (p.Velocity + force * step) * (1 / (1 + drag.At(age, p.Random) * step));
                p.Position += (p.Velocity + drift) * step;
                p.Rotation += p.Spin * spin.At(age, p.Random) * step;
            }

            if (kept != i)
                items[kept] = p;
            kept++;
        }

        _count = kept;
    }

    private void AddWind(ParticleMotion motion, in Particle p, float age, ref Vector3 force, ref Vector3 drift)
    {
        if (motion.Force is { } push)
            force += ToSpace(push, age, p.Random);
        if (motion.Noise is { } noise)
            force += Eddy(p.Position, noise, p.Random, p.Age);
        if (motion.Velocity is { } velocity)
            drift = ToSpace(velocity, age, p.Random);
    }

    private Vector3 ToSpace(ParticleVector vector, float age, float random)
    {
        Vector3 v = vector.At(age, random);
        return vector.InWorld != Frame.IsLocal ? v : Vector3.Transform(v, vector.InWorld ? Frame.FromWorld : Frame.FromEmitter);
    }

    /// <summary>
    /// Divergence-free noise: each component depends only on the other two coordinates, so particles are stirred but not gathered.
    /// </summary>
    private static Vector3 Eddy(Vector3 position, ParticleNoise noise, float random, float age)
    {
        Vector3 at = (position + new Vector3(0.3f, 0.7f, 0.5f) * (noise.Drift * age)) * (1 / noise.Size) + new Vector3(random * 0.4f);
        Vector3 wide = Waves(at), fine = Waves(at * 1.7f + new Vector3(0.6f, 0.9f, 0.3f));
        return new Vector3(wide.Y + fine.Z, wide.Z + fine.X, wide.X + fine.Y) * (noise.Strength * 0.5f);
    }

    /// <summary>Parabolas with a period of 1, which are as good as sines here, and much quicker.</summary>
    private static Vector3 Waves(Vector3 x)
    {
        Vector3 turn = (x - Vector128.Floor(x.AsVector128()).AsVector3()) * 2 - Vector3.One;
        return 4 * turn * (Vector3.One - Vector3.Abs(turn));
    }
}
