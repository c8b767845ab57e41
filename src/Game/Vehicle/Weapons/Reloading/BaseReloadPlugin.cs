namespace Vantrel.Core;

/// <summary>What a reload plugin needs of its weapon.</summary>
public interface IReloadContext : IBaseFireSystem
{
    /// <summary>In seconds, without buffs.</summary>
    float BaseReloadTime { get; }

    /// <summary>Applies the reload buffs to a time in seconds.</summary>
    float GetReloadSpeedBuffedValue(float baseValue);

    /// <summary>Whether no shells of the kind with this index are left.</summary>
    bool IsBulletOut(int index);

    /// <summary>Takes a shell of the selected kind from the stock.</summary>
    void ConsumeBullet();

    /// <summary>Selects another kind if the current one has run out.</summary>
    void CheckBulletCount();

    /// <summary>Whether the first shell is nearly loaded from the start.</summary>
    bool IsQuickReload();
}

/// <summary>Base of the reload mechanisms: when the next shot may be fired, and what it costs.</summary>
public abstract class BaseReloadPlugin(IReloadContext ctx)
{
    /// <summary>Duration of the first reload with a quick start, in seconds.</summary>
    private const float QuickStart = 0.5f;

    protected IReloadContext ctx { get; } = ctx;

    /// <summary>
    /// The time by which the last frame prolonged the pause before a shot. It counts towards the next
    /// pause, so that the rate of fire does not depend on the frame rate. 0 after a longer rest.
    /// </summary>
    public static float GetExcessTime(float waited, float pause) => waited - pause < 2 * GameTime.Delta ? Math.Clamp(waited - pause, 0, GameTime.Delta) : 0;

    /// <summary>Whether shots that have already left the stock are loaded, so that the weapon can fire although the stock is empty.</summary>
    public virtual bool HoldsPaidShots => false;

    /// <summary>Called once a frame while the weapon can reload.</summary>
    public abstract void TickReload();
    public abstract bool IsReloaded();

    /// <summary>From 0 to 1.</summary>
    public abstract float GetReloadProgress();

    /// <summary>In seconds.</summary>
    public abstract float GetReloadLeftTime();
    public virtual void OnPreFire() { }
    public abstract void OnPostFire();

    /// <summary>Called when another kind of shell is selected.</summary>
    public virtual void OnSelectBullet() { }
    public abstract void ResetReload();

    /// <summary>State that a replay needs besides the progress.</summary>
    public virtual int GetReplayState() => 0;
    public abstract void ApplyReplayState(float progress, int state);

    protected float FirstReloadTime(float duration) => ctx.IsQuickReload() ? Math.Max(duration - QuickStart, 0) : 0;
}
