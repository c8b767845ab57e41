namespace Vantrel.Core;

/// <summary>Lets explosions shake the player's view, the more the closer they are.</summary>
public static class CameraShakeService
{
    private static CameraShakeProvider? _provider;
    private static Transform? _listener;

    /// <param name="provider">Shakes the view.</param>
    /// <param name="listener">The distance to explosions is measured from here.</param>
    public static void Register(CameraShakeProvider provider, Transform listener)
    {
        _provider = provider;
        _listener = listener;
    }

    public static void Unregister(CameraShakeProvider? provider)
    {
        if (provider != _provider)
            return;

        _provider = null;
        _listener = null;
    }

    /// <param name="origin">Position of the explosion.</param>
    /// <param name="radius">Range of the effect.</param>
    /// <param name="duration">In seconds.</param>
    /// <param name="magnitude">In metres, at the origin.</param>
    /// <param name="dampingSpeed">Rate of the decay; 0 shakes evenly to the end.</param>
    public static void ShakeFromWorldPoint(Vector3 origin, float radius, float duration, float magnitude, float dampingSpeed)
    {
        if (_provider is null || _listener is not { Object.IsGone: false } || radius <= 0)
            return;

        float falloff = 1 - Math.Clamp(Vector3.Distance(_listener.Position, origin) / radius, 0, 1);
        if (falloff > 0)
            _provider.StartShake(duration, falloff * magnitude, dampingSpeed);
    }
}
