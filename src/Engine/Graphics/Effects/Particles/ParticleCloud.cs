namespace Vantrel.Engine;

/// <summary>
/// The particles of one system. They are simulated beside the scene's thread, which therefore leaves them alone between
/// <see cref="ParticleService.OnPicture"/> and <see cref="ParticleService.Finish"/>.
/// </summary>
internal sealed partial class ParticleCloud(ParticleSystem system)
{
    private Particle[] _items = [];
    private int _count;
    private int _turn;

    /// <summary>Set before each <see cref="Run"/>.</summary>
    public ParticleFrame Frame;

    public int Count => _count;

    /// <summary>Null until the first particle has one.</summary>
    public ParticleTrails? Trails { get; private set; }

    /// <summary>Deaths and collisions, if the system has children that wait for them.</summary>
    public List<(ParticleMoment Moment, Particle Particle)> Events { get; } = [];

    public void Add(in Particle particle)
    {
        if (_count == _items.Length)
            Array.Resize(ref _items, Math.Max(4, _count * 2));
        _items[_count] = particle;
        if (system.Trail is { } trail && Frame.IsDrawn && particle.Random < trail.Share)
            _items[_count].Trail = (Trails ??= new ParticleTrails()).Take();
        _count++;
    }

    public void Clear()
    {
        _count = 0;
        RecordCount = 0;
        Events.Clear();
        Trails?.Clear();
    }

    /// <summary>Simulates a frame and makes ready what is drawn of it.</summary>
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
        // They take turns, and each looks as far ahead as it flies until its next one.
        int between = collision.FramesBetween;
        _turn++;
        for (int i = 0; i < _count; i++)
        {
            ref Particle p = ref _items[i];
            float speed = p.Velocity.Length();
            if ((i + _turn) % between != 0 || speed < 0.01f)
                continue;

            Vector3 from = Vector3.Transform(p.Position, Frame.Turn) + Frame.Origin;
            Vector3 way = Vector3.Transform(p.Velocity / speed, Frame.Turn);
            if (!Physics.Raycast(from, way, out RayHit hit, speed * dt * between, collision.Layers))
                continue;

            Vector3 normal = Vector3.Transform(hit.Normal, Quaternion.Conjugate(Frame.Turn));
            float towards = Vector3.Dot(p.Velocity, normal);
            Vector3 along = p.Velocity - normal * towards;
            p.Velocity = along * (1 - collision.Friction) - normal * (towards * collision.Bounce);
            p.Age += p.Lifetime * collision.LifeLoss;
            if (system.Children.Length > 0)
                Events.Add((ParticleMoment.Collision, p));
        }
    }

    private void Step(float dt)
    {
        int kept = 0;
        for (int i = 0; i < _count; i++)
        {
            ref Particle p = ref _items[i];
            p.Age += dt;
            if (p.Age >= p.Lifetime)
            {
                if (system.Children.Length > 0)
                    Events.Add((ParticleMoment.Death, p));
                Trails?.Return(p.Trail);
                continue;
            }

            // Those that came in the middle of the step have had less time.
            if (Frame.IsDrawn && p.Age > 0)
                Move(ref p, MathF.Min(dt, p.Age));
            if (kept != i)
                _items[kept] = p;
            kept++;
        }

        _count = kept;
    }

    private void Move(ref Particle p, float dt)
    {
        ParticleMotion motion = system.Motion;
        float age = p.Age / p.Lifetime;
        Vector3 force = Frame.Gravity;
        if (motion.Force is { } push)
            force += ToSpace(push, age, p.Random);
        if (motion.Noise is { } noise)
            force += Eddy(p.Position, noise, p.Random, p.Age);
        p.Velocity = (p.Velocity + force * dt) / (1 + motion.Drag.At(age, p.Random) * dt);

        Vector3 velocity = p.Velocity;
        if (motion.Velocity is { } drift)
            velocity += ToSpace(drift, age, p.Random);
        p.Position += velocity * dt;
        p.Rotation += p.Spin * system.Ageing.Spin.At(age, p.Random) * dt;
    }

    private Vector3 ToSpace(ParticleVector vector, float age, float random) =>
        Vector3.Transform(vector.At(age, random), vector.InWorld ? Frame.FromWorld : Frame.FromEmitter);

    /// <summary>
    /// Waves along each axis that depend on the place along the others: they stir the air without drawing it together.
    /// </summary>
    private static Vector3 Eddy(Vector3 place, ParticleNoise noise, float random, float age)
    {
        Vector3 at = place / noise.Size + new Vector3(0.3f, 0.7f, 0.5f) * (noise.Drift * age / noise.Size) + new Vector3(random * 0.4f);
        return new Vector3(Wave(at.Y) + Wave(at.Z * 1.7f + 0.3f), Wave(at.Z) + Wave(at.X * 1.7f + 0.6f), Wave(at.X) + Wave(at.Y * 1.7f + 0.9f)) *
               (noise.Strength * 0.5f);
    }

    /// <summary>Up and down once for each whole number; as good as a sine here, and much quicker.</summary>
    private static float Wave(float x)
    {
        float turn = (x - MathF.Floor(x)) * 2 - 1;
        return 4 * turn * (1 - MathF.Abs(turn));
    }
}
