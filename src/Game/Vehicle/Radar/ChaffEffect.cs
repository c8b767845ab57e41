namespace Vantrel.Core;

/// <summary>Visual effect of chaff. It is ejected upwards from the moving unit, and drag soon stops it.</summary>
public static class ChaffEffect
{
    public const string Key = "Chaff";

    /// <summary>Upward speed at which chaff is ejected, in metres a second.</summary>
    private const float EjectionSpeed = 25;

    public static void Show(in CreateChaffParameter chaff)
    {
        Vector3 velocity = chaff.Velocity + Vector3.UnitY * EjectionSpeed;
        if (PoolManager.CreateObject(Key, chaff.Position, Turn.Angles(Turn.FromTo(Vector3.UnitZ, velocity)))?.Get<PoolItemComponent>() is not { } effect)
            return;

        foreach (ParticleSystem system in effect.particleSystems)
            system.SpeedScale = velocity.Length();
    }
}
