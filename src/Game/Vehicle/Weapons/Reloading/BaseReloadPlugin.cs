namespace Vantrel.Core;

/// <summary>What a way of reloading needs of its weapon.</summary>
public interface IReloadContext : IBaseFireSystem
{
    /// <summary>Seconds, before buffs.</summary>
    float BaseReloadTime { get; }

    /// <summary>Seconds, with them.</summary>
    float GetReloadSpeedBuffedValue(float baseValue);

    /// <summary>None is left of that kind of shell.</summary>
    bool IsBulletOut(int index);

    /// <summary>Takes a shell of the chosen kind from the stock.</summary>
    void ConsumeBullet();

    /// <summary>Goes over to another kind if the chosen one has run out.</summary>
    void CheckBulletCount();

    /// <summary>The first shell is all but loaded when the battle begins.</summary>
    bool IsQuickReload();
}

/// <summary>A way of reloading: when the next shot may leave, and what a shot costs.</summary>
public abstract class BaseReloadPlugin(IReloadContext ctx)
{
    /// <summary>With a quick start, so many seconds of the first reload are left.</summary>
    private const float QuickStart = 0.5f;

    protected IReloadContext ctx { get; } = ctx;

    /// <summary>
    /// By how much a frame has drawn out the pause before a shot. The next pause begins with so much, or the rate of fire would hang on
    /// the frame rate. After a longer rest nothing is owed.
    /// </summary>
    public static float GetExcessTime(float waited, float pause) => waited - pause < 2 * GameTime.Delta ? Math.Clamp(waited - pause, 0, GameTime.Delta) : 0;

    /// <summary>It holds shots that have left the stock already, so it can fire although the stock is empty.</summary>
    public virtual bool HoldsPaidShots => false;

    /// <summary>Once a frame, while the weapon can reload.</summary>
    public abstract void TickReload();
    public abstract bool IsReloaded();

    /// <summary>From 0 to 1.</summary>
    public abstract float GetReloadProgress();

    /// <summary>In seconds.</summary>
    public abstract float GetReloadLeftTime();
    public virtual void OnPreFire() { }
    public abstract void OnPostFire();

    /// <summary>Another kind of shell was chosen.</summary>
    public virtual void OnSelectBullet() { }
    public abstract void ResetReload();

    /// <summary>What a replay must know besides the progress.</summary>
    public virtual int GetReplayState() => 0;
    public abstract void ApplyReplayState(float progress, int state);

    protected float FirstReloadTime(float duration) => ctx.IsQuickReload() ? Math.Max(duration - QuickStart, 0) : 0;
}
