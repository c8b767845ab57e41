namespace Vantrel.Core;

public record struct LightningComponentConfig(float FlashDecaySeconds, float MinDistance, float MaxDistance);

/// <summary>Lightning that strikes at uneven intervals, somewhere around the viewer.</summary>
public sealed class LightningComponent : GameComponent<LightningComponentConfig>, INotPooled
{
    private const float NotScheduled = -1;

    // In radians above the horizon: the minimum, and the range above it.
    private const float MinStrikeElevation = 0.15f, StrikeHeights = 0.3f;

    private float _nextStrike = NotScheduled;

    // State of the random generator. Must not be 0.
    private uint _rng = Rand.Cosmetic.Next() | 1;

    public float Flash { get; private set; }
    public Vector3 Direction { get; private set; } = Vector3.UnitZ;
    public float Distance { get; private set; }
    public int StrikeCount { get; private set; }

    /// <param name="rate">Strikes a second, on average.</param>
    public void Tick(float dt, float rate)
    {
        Flash = MathF.Max(Flash - dt / MathF.Max(Config.FlashDecaySeconds, 0.05f), 0);
        if (rate <= 0)
            _nextStrike = NotScheduled;
        else if (_nextStrike < 0)
            _nextStrike = (NextRandom() + 0.5f) / rate;
        // While a storm fades in, its rate is near zero. A wait drawn then would outlast the battle, so it is capped.
        else if ((_nextStrike = MathF.Min(_nextStrike, 1.6f / rate) - dt) <= 0)
            Strike(rate);
    }

    /// <summary>The next random number, from 0 to below 1.</summary>
    public float NextRandom()
    {
        _rng ^= _rng << 13;
        _rng ^= _rng >> 17;
        _rng ^= _rng << 5;
        return (_rng & 0xFFFFFF) / 16777216f;
    }

    private void Strike(float rate)
    {
        float azimuth = NextRandom() * MathF.Tau, elevation = MinStrikeElevation + NextRandom() * StrikeHeights;
        Flash = 1;
        Direction = new Vector3(MathF.Cos(azimuth) * MathF.Cos(elevation), MathF.Sin(elevation), MathF.Sin(azimuth) * MathF.Cos(elevation));
        Distance = float.Lerp(Config.MinDistance, Config.MaxDistance, NextRandom());
        StrikeCount++;
        _nextStrike = (NextRandom() * 1.2f + 0.4f) / rate;
    }
}
