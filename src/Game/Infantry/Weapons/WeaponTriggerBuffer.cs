namespace Vantrel.Core.FPS;

/// <summary>Requests to a weapon, each press right before its release.</summary>
public enum EWeaponTrigger { FireIn = 0, FireOut = 1, ReloadIn = 2, ReloadOut = 3, WieldIn = 4, WieldOut = 5, AimIn = 6, AimOut = 7 }

/// <summary>
/// Buffer for requests to a weapon. A request stays valid for its frame and the next, so the order of
/// updates in a frame does not matter.
/// </summary>
public sealed class WeaponTriggerBuffer
{
    private const int LifeInFrames = 2;

    private readonly Dictionary<EWeaponTrigger, int> _frameStamp = [];

    public static bool IsOutTrigger(EWeaponTrigger trigger) =>
        trigger is EWeaponTrigger.FireOut or EWeaponTrigger.ReloadOut or EWeaponTrigger.WieldOut or EWeaponTrigger.AimOut;

    public static EWeaponTrigger GetOpposite(EWeaponTrigger trigger) => Enum.IsDefined(trigger) ? (EWeaponTrigger)((int)trigger ^ 1) : trigger;

    /// <summary>Adds a request. A release cancels the press before it, but a press does not cancel an earlier release.</summary>
    public void Request(EWeaponTrigger trigger)
    {
        if (IsOutTrigger(trigger))
            _frameStamp.Remove(GetOpposite(trigger));
        _frameStamp[trigger] = GameTime.Frame;
    }

    public bool HasPending(EWeaponTrigger trigger) => _frameStamp.TryGetValue(trigger, out int frame) && GameTime.Frame - frame < LifeInFrames;

    public bool Consume(EWeaponTrigger trigger) => _frameStamp.Remove(trigger, out int frame) && GameTime.Frame - frame < LifeInFrames;

    public void Clear() => _frameStamp.Clear();
}
