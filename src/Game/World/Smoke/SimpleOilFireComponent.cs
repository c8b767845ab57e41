namespace Vantrel.Core;

/// <summary>The flames of a fire on board.</summary>
public interface IOilFireComponent
{
    /// <param name="time">Seconds since the fire began.</param>
    /// <param name="duration">Total duration in seconds.</param>
    void SetFire(float time, float duration);
    void Stop();
}

/// <summary>Flames and smoke that are simply on or off.</summary>
public sealed class SimpleOilFireComponent : SceneComponent, IOilFireComponent
{
    /// <summary>No flames are started for a fire with fewer seconds left.</summary>
    private const float MinFireTime = 1;

    public ParticleSystem[] particleSystems = [];

    public void SetFire(float time, float duration)
    {
        Emit(true);
        if (duration < time + MinFireTime)
            Stop();
    }

    public void Stop() => Emit(false);

    private void Emit(bool isOn)
    {
        foreach (ParticleSystem system in particleSystems)
            system.Emission.IsOn = isOn;
    }
}
