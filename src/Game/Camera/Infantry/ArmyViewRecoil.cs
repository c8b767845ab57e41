namespace Vantrel.Core.FPS;

/// <summary>Recoil of a soldier's view: kicks that add up and decay, and a shake. In degrees of pitch and yaw.</summary>
public sealed class ArmyViewRecoil
{
    /// <summary>Smoothing rates (1/s).</summary>
    private const float DEFAULT_KICK_SPEED = 15, RECOIL_RECOVERY_SPEED = 5;

    /// <summary>Seconds from the last kick until the view begins to recover.</summary>
    private const float RECOIL_RECOVERY_DELAY = 0.3f;

    private Vector2 _offset;
    private float _idleTimer;
    private CameraShakeSettings? _shake;
    private float _shakeTimer;
    private float _shakeSeed;

    /// <summary>The offset that the view approaches.</summary>
    public Vector2 Target { get; private set; }

    public void Punch(Vector2 kick) => (Target, _idleTimer) = (Target + kick, 0);

    /// <summary>Subtracts the player's counter-movement from the kicks. Returns the rest of the input, which turns the view.</summary>
    public Vector2 Absorb(Vector2 turn)
    {
        Vector2 taken = new(Absorbed(Target.X, turn.X), Absorbed(Target.Y, turn.Y));
        Target += taken;
        _offset += taken;
        return turn - taken;
    }

    public void Shake(CameraShakeSettings? shake)
    {
        if (shake is not null)
            (_shake, _shakeTimer, _shakeSeed) = (shake, 0, Rand.Game.Range(0f, 100f));
    }

    /// <summary>Advances one frame and returns the offset to add to the view.</summary>
    public Vector2 Advance(float dt)
    {
        _offset = Vector2.Lerp(_offset, Target, 1 - MathF.Exp(-DEFAULT_KICK_SPEED * dt));
        _idleTimer += dt;
        if (_idleTimer >= RECOIL_RECOVERY_DELAY)
            Target *= MathF.Exp(-RECOIL_RECOVERY_SPEED * dt);
        if (_shake is not { Decay: { } decay } || _shakeTimer >= _shake.Duration)
            return _offset;

        // The two axes swing at unrelated frequencies, so that the shake does not visibly repeat.
        _shakeTimer += dt;
        float phase = (_shakeSeed + _shakeTimer) * _shake.Speed;
        Vector2 swing = new Vector2(MathF.Sin(17.3f * phase), MathF.Sin(23.7f * phase)) * _shake.RotationAmplitude.AsVector2();
        return _offset + swing * decay.Evaluate(MathF.Min(_shakeTimer / _shake.Duration, 1));
    }

    private static float Absorbed(float kick, float turn) => kick * turn < 0 ? MathF.CopySign(MathF.Min(MathF.Abs(turn), MathF.Abs(kick)), turn) : 0;
}
