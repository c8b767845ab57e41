namespace Vantrel.Core;

public record struct WeatherBlendComponentConfig(WeatherCatalog Catalog);

/// <summary>Blends from the present mix of weather to another kind, and chooses its cloud variants.</summary>
public sealed class WeatherBlendComponent : GameComponent<WeatherBlendComponentConfig>, INotPooled
{
    // Decorrelates the choice for the upper layer from that for the deck.
    private const int UpperSalt = 0x5BD1E995;

    private WeatherState _from, _to;
    private float _duration, _elapsed;
    private int _changeCount;

    /// <summary>The present weather; still the old one while a blend is running.</summary>
    public WeatherAPI CurrentWeather { get; private set; }
    public WeatherAPI TargetWeather { get; private set; }
    public (string? Clouds, string? Upper) TargetLooks => (_to.cloudVariant, _to.upperVariant);
    public bool IsTransitioning { get; private set; }
    public float Progress => IsTransitioning ? Math.Clamp(_elapsed / _duration, 0, 1) : 1;

    /// <summary>Seed for the choice of cloud variants.</summary>
    public int CloudVariantSeed { get; set; } = (int)Rand.Cosmetic.Next();

    public void SetImmediate(WeatherAPI weather, ref WeatherState state) => TransitionTo(weather, 0, ref state);

    /// <param name="seconds">Negative for the weather's own duration.</param>
    /// <param name="looks">The cloud variants; null lets the weather choose.</param>
    public void TransitionTo(WeatherAPI weather, float seconds, ref WeatherState state, (string? Clouds, string? Upper)? looks = null)
    {
        WeatherProfile profile = Config.Catalog.Get(weather) ?? new WeatherProfile();
        WeatherState.LerpProfile(_from, _to, Progress, ref _from);
        WriteTarget(profile, weather, looks);
        (CurrentWeather, TargetWeather) = (TargetWeather, weather);
        (_duration, _elapsed) = (seconds < 0 ? profile.transitionSeconds : seconds, 0);
        IsTransitioning = _duration > 0;
        if (!IsTransitioning)
            CompleteTransition();
        WeatherState.LerpProfile(_from, _to, Progress, ref state);
    }

    /// <returns>True if a blend was running, also in the frame that ends it.</returns>
    public bool Tick(float deltaSeconds, ref WeatherState state)
    {
        if (!IsTransitioning)
            return false;

        _elapsed += deltaSeconds;
        WeatherState.LerpProfile(_from, _to, Progress, ref state);
        if (_elapsed >= _duration)
            CompleteTransition();
        return true;
    }

    private void CompleteTransition() => (_from, CurrentWeather, IsTransitioning) = (_to, TargetWeather, false);

    private void WriteTarget(WeatherProfile profile, WeatherAPI weather, (string? Clouds, string? Upper)? looks)
    {
        profile.WriteTo(ref _to);
        int salt = unchecked(CloudVariantSeed * 31 + (int)weather * 7919 + _changeCount++ * 104729);
        (string? clouds, string? upper) = looks ?? (profile.PickVariant(salt), profile.PickUpperVariant(salt ^ UpperSalt));
        WeatherProfile.ApplyVariant(ref _to, clouds, Config.Catalog);
        WeatherProfile.ApplyUpperVariant(ref _to, upper, Config.Catalog);
    }
}
