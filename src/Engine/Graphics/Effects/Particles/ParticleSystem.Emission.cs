namespace Vantrel.Engine;

// The system's time, and what it emits at which moment. All of this runs on the scene's thread.
public sealed partial class ParticleSystem
{
    private const float MinLoopSeconds = 0.01f;
    private const float MaxStepSeconds = 0.1f;

    /// <summary>In metres per second. An emitter that moves faster has been teleported, and emits nothing along the way.</summary>
    private const float TeleportSpeed = 3000;

    private bool _isEmitting;

    /// <summary>Whether the next start begins a new round.</summary>
    private bool _hasEnded = true;

    /// <summary>Whether this is the first frame since the system was started. No time passes in it, so that even a flash is seen.</summary>
    private bool _isFresh;

    /// <summary>Seconds since the round began; negative during the delay.</summary>
    private float _time;

    /// <summary>Bursts up to this time have been emitted.</summary>
    private float _burstsUntil;

    /// <summary>Fractions of particles that are still due, by time and by distance.</summary>
    private float _timeAccumulator;
    private float _owedByWay;
    private Vector3 _lastPosition;

    private float Round => MathF.Max(Duration, MinLoopSeconds);

    /// <summary>Fraction of the round that is over.</summary>
    private float Share => Math.Clamp(_time / Round, 0, 1);

    /// <summary>Advances the system's time and emits what is due.</summary>
    /// <returns>False if nothing needs to be simulated.</returns>
    internal bool Advance(float dt, in ParticleView view)
    {
        PassOnEvents();
        _items = ParticleItems.Match(_items, this, view.World);
        bool isResting = !SimulatesUnseen && _cloud.Count > 0 && _items is { WasSeen: false };
        if (isResting || !_isEmitting && _cloud.Count == 0)
            return false;

        if (_isFresh)
            dt = 0;
        _isFresh = false;
        if (Vector3.Distance(_lastPosition, Transform.Position) > TeleportSpeed * dt)
            _lastPosition = Transform.Position;
        if (_isEmitting)
            EmitFor(dt);
        _lastPosition = Transform.Position;
        _cloud.Frame = FrameOf(dt, view.LongestStep) with { Eye = view.Eye, IsDrawn = view.World.IsDrawn };
        if (Collision is { IsOn: true } collision && view.World.IsDrawn)
            _cloud.Collide(collision, dt);
        return true;
    }

    private void Begin()
    {
        if (_isEmitting || _service is null)
            return;

        if (_hasEnded)
            Rewind();
        _isEmitting = true;
        _isFresh = true;
        _service.Wake(this);
        _lastPosition = Transform.Position;
    }

    private void End(ParticleStop how)
    {
        _isEmitting = false;
        _hasEnded = true;
        if (how == ParticleStop.Clear)
            RemoveParticles();
    }

    private void Rewind()
    {
        _hasEnded = false;
        _time = -Delay.At(0, _random.Value());
        _burstsUntil = float.NegativeInfinity;
        _timeAccumulator = 0;
        _owedByWay = 0;
    }

    private void RemoveParticles()
    {
        _service?.Finish();
        _cloud.Clear();
    }

    private void Skip(float seconds, bool restart)
    {
        if (_service is null)
            return;

        _service.Finish();
        if (restart)
        {
            _cloud.Clear();
            Rewind();
        }

        _lastPosition = Transform.Position;
        _isEmitting = !_hasEnded;

        // Simulate no longer than one round and the life of its last particle: after that, the system only repeats itself, or is empty.
        seconds = MathF.Min(seconds, Delay.High + Round + Lifetime.High * LifetimeScale);
        for (float left = seconds; left > 0; left -= MaxStepSeconds)
        {
            float step = MathF.Min(left, MaxStepSeconds);
            if (_isEmitting)
                EmitFor(step);
            _cloud.Frame = FrameOf(step, MaxStepSeconds) with { IsDrawn = _service.IsDrawn };
            _cloud.Run();
        }

        _isEmitting = false;
    }

    private ParticleFrame FrameOf(float dt, float longestStep)
    {
        Quaternion turn = Transform.Rotation;
        bool isLocal = Space == ParticleSpace.Emitter;
        Quaternion fromWorld = isLocal ? Quaternion.Conjugate(turn) : Quaternion.Identity;
        return new ParticleFrame
        {
            Delta = dt,
            Steps = Math.Max(1, (int)MathF.Ceiling(dt / longestStep)),
            IsLocal = isLocal,
            Origin = isLocal ? Transform.Position : Vector3.Zero,
            Turn = isLocal ? turn : Quaternion.Identity,
            FromWorld = fromWorld,
            FromEmitter = isLocal ? Quaternion.Identity : turn,
            Forward = Transform.Forward,
            Gravity = Vector3.Transform(new Vector3(0, -9.81f * Gravity.At(Share, _random.Value()), 0), fromWorld)
        };
    }

    private void EmitFor(float dt)
    {
        float passed = 0;
        do
        {
            // Stop at the end of the round, which may lie in the middle of a frame.
            float part = MathF.Min(dt - passed, MathF.Max(0, Round - _time));
            float delay = Math.Clamp(-_time, 0, part);
            _time += part;
            if (Emission.IsOn && _time >= 0)
                EmitBetween(passed + delay, passed + part, dt);

            passed += part;
            if (_time < Round)
                continue;

            if (!Loops)
            {
                End(ParticleStop.Finish);
                break;
            }

            _time = 0;
            _burstsUntil = float.NegativeInfinity;
        }
        while (passed < dt);
    }

    /// <summary>Emits what is due in a part of the frame, which must be within one round.</summary>
    private void EmitBetween(float from, float to, float dt)
    {
        float random = _random.Value();
        float length = to - from;
        if (length > 0)
        {
            float speed = Vector3.Distance(_lastPosition, Transform.Position) / dt;
            _timeAccumulator += Emission.PerSecond.At(Share, random) * Emission.Scale * length;
            _owedByWay += Emission.PerMetre.At(Share, random) * Emission.Scale * speed * length;
            EmitWhole(ref _timeAccumulator);
            EmitWhole(ref _owedByWay);
        }

        foreach (ParticleBurst burst in Emission.Bursts)
        {
            for (int i = 0; i < burst.Times; i++)
            {
                float time = burst.Time + i * burst.Interval;
                if (time > _burstsUntil && time <= _time)
                    Spawn((int)MathF.Round(burst.Count.At(Share, _random.Value())), MathF.Max(from, to - (_time - time)), dt);
            }
        }

        _burstsUntil = _time;

        void EmitWhole(ref float owed)
        {
            int count = (int)owed;
            owed -= count;
            for (int i = 0; i < count; i++)
                Spawn(1, from + length * (i + 0.5f) / count, dt);
        }
    }
}
