namespace Vantrel.Core;

/// <summary>
/// The triggers of a touch screen. Guns fire as long as their trigger is held; bombs and rockets are released one by one.
/// </summary>
public sealed class FlightUIFireComponent : FlightUIComponent, IUpdatable
{
    private const float BombRocketTriggerInterval = 0.25f;

    private float _lastBombTriggerTime, _lastRocketTriggerTime;

    public override void OnActivate()
    {
        _lastBombTriggerTime = _lastRocketTriggerTime = float.NegativeInfinity;
        view.mainFire.IsVisible = FlightComponents.fireSystems.Exists(static weapon => weapon.fireData.IsGun);
        view.bomb.IsVisible = FlightComponents.fireSystems.Exists(static weapon => weapon.fireData.keyType == FlightFireData.KeyType.Bomb);
        view.rocket.IsVisible = FlightComponents.fireSystems.Exists(static weapon => weapon.fireData.keyType == FlightFireData.KeyType.Rocket);
    }

    public void Update(float dt)
    {
        if (IsMobile)
            Pilot?.SetFirePressed(view.mainFire.ReadPress(), Pulse(view.bomb, ref _lastBombTriggerTime), Pulse(view.rocket, ref _lastRocketTriggerTime));
    }

    private static bool Pulse(PressUIController button, ref float lastTime)
    {
        if (!button.ReadPress() || GameTime.Now - lastTime < BombRocketTriggerInterval)
            return false;

        lastTime = GameTime.Now;
        return true;
    }
}
