namespace Vantrel.Core;

/// <summary>Adds up the shakes that the player feels at the moment: shots, hits, explosions.</summary>
public sealed class CameraShakeProvider
{
    private const int MaxConcurrentShakes = 16;

    private readonly List<ShakeInstance> _shakes = [];

    // A separate generator: shakes must not use up random numbers of the game's rules, or watching a battle would change its course.
    private readonly Rand _random = new(seed: 1);

    public bool IsShaking => _shakes.Count > 0;

    /// <param name="duration">In seconds.</param>
    /// <param name="magnitude">In metres.</param>
    /// <param name="dampingSpeed">0 shakes evenly to the end.</param>
    public void StartShake(float duration, float magnitude, float dampingSpeed)
    {
        if (duration <= 0 || magnitude <= 0)
            return;

        if (_shakes.Count == MaxConcurrentShakes)
        {
            ShakeInstance weakest = _shakes.MinBy(static shake => shake.Magnitude)!;
            if (magnitude <= weakest.Magnitude)
                return;
            _shakes.Remove(weakest);
        }

        _shakes.Add(new ShakeInstance(duration, magnitude, dampingSpeed));
    }

    /// <summary>Advances one frame. Returns the eye's offset to the right and upwards.</summary>
    public Vector3 UpdateShake(float deltaTime)
    {
        Vector3 offset = Vector3.Zero;
        for (int i = _shakes.Count - 1; i >= 0; i--)
        {
            ShakeInstance shake = _shakes[i];
            shake.Elapsed += deltaTime;
            if (shake.Elapsed >= shake.Duration)
            {
                _shakes.RemoveAt(i);
                continue;
            }

            float strength = MathF.Exp(-shake.DampingSpeed * shake.Elapsed / shake.Duration) * shake.Magnitude;
            (float sin, float cos) = MathF.SinCos(_random.Range(0, MathF.Tau));
            offset += new Vector3(cos, sin, 0) * strength;
        }

        return offset;
    }

    private sealed class ShakeInstance(float duration, float magnitude, float dampingSpeed)
    {
        public float Duration => duration;
        public float Magnitude => magnitude;
        public float DampingSpeed => dampingSpeed;
        public float Elapsed { get; set; }
    }
}
