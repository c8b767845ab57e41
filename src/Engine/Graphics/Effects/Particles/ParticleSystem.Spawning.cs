namespace Vantrel.Engine;

// Creates single particles, and triggers sub-emitters.
public sealed partial class ParticleSystem
{
    private static int _lastSeed;

    // Effects have their own random numbers: the look of smoke must not change the battle.
    private Rand _random = new((ulong)Interlocked.Increment(ref _lastSeed));

    /// <summary>Seeds the random numbers: the same simulation with the same seed emits equal particles.</summary>
    public void Seed(int seed)
    {
        _service?.Finish();
        _random = new Rand((ulong)seed);
    }

    private float WorldScale => Scaling switch
    {
        ParticleScaling.Tree => Transform.Scale.X,
        ParticleScaling.Node => Transform.LocalScale.X,
        _ => 1
    };

    /// <param name="count">Number of particles.</param>
    /// <param name="moment">Time of birth, in seconds since the beginning of the frame.</param>
    /// <param name="dt">Length of the frame.</param>
    private void Spawn(int count, float moment, float dt)
    {
        // The emitter was further back when the particles were born.
        Vector3 behind = dt > 0 ? (_lastPosition - Transform.Position) * (1 - moment / dt) : Vector3.Zero;
        for (int i = 0; i < count; i++)
            Spawn(behind, moment, default);
    }

    private void Spawn(Vector3 offset, float moment, in ParticleStart start)
    {
        if (_service is null || _cloud.Count >= Math.Min(MaxParticles, _service.ParticleLimit))
            return;

        var particle = new Particle
        {
            Age = -moment,
            AgeRate = 1 / MathF.Max(start.Lifetime ?? Lifetime.At(Share, _random.Value()) * LifetimeScale, 0.001f),
            Random = _random.Value()
        };
        if (_service.IsDrawn)
        {
            Place(ref particle, offset, start);
            particle.Size = (start.Size ?? Size.At(Share, _random.Value()) * SizeScale) * WorldScale;
            particle.Rotation = Rotation.At(Share, _random.Value()) * Turn.ToRadians;
            particle.Spin = Spin.At(Share, _random.Value()) * Turn.ToRadians;
            particle.Tint = Tint.At(Share, _random.Value()) * (Vector4)(start.Tint ?? Color.White);
            if (Trail is { } trail && _random.Chance(trail.Share))
                particle.Trail = _cloud.TakeTrail();
        }

        _cloud.Add(particle);
        _service.Wake(this);
        if (Children.Length > 0)
            TriggerSubEmitters(ParticleMoment.Birth, particle);
    }

    /// <summary>Sets a particle's position and velocity.</summary>
    private void Place(ref Particle particle, Vector3 offset, in ParticleStart start)
    {
        (Vector3 position, Vector3 direction) = Shape.Pick(_random);
        position *= WorldScale;
        Vector3 velocity = direction * (Speed.At(Share, _random.Value()) * SpeedScale * WorldScale);
        Quaternion turn = Transform.Rotation;
        if (Space == ParticleSpace.World)
        {
            particle.Position = start.Position ?? Vector3.Transform(position, turn) + Transform.Position + offset;
            particle.Velocity = start.Velocity ?? Vector3.Transform(velocity, turn);
            return;
        }

        Quaternion back = Quaternion.Conjugate(turn);
        particle.Position = start.Position is { } startPosition ? Vector3.Transform(startPosition - Transform.Position, back) : position;
        particle.Velocity = start.Velocity is { } given ? Vector3.Transform(given, back) : velocity;
    }

    /// <summary>Triggers sub-emitters for the events that the simulation has recorded.</summary>
    private void PassOnEvents()
    {
        foreach ((ParticleMoment moment, Particle particle) in _cloud.Events)
            TriggerSubEmitters(moment, particle);
        _cloud.Events.Clear();
    }

    private void TriggerSubEmitters(ParticleMoment moment, in Particle particle)
    {
        Vector3 position = Space == ParticleSpace.World
            ? particle.Position
            : Vector3.Transform(particle.Position, Transform.Rotation) + Transform.Position;
        foreach (ParticleSubEmitter child in Children)
        {
            if (child.When == moment && child.System is { IsWorking: true } system && system != this && _random.Chance(child.Chance))
                system.Emit((int)MathF.Round(child.Count.At(Share, _random.Value())), new ParticleStart { Position = position });
        }
    }
}
