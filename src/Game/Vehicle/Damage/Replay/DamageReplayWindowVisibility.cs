namespace Vantrel.Core;

/// <summary>Hides the window of damage replays as long as any owner requests it. The replays continue.</summary>
public static class DamageReplayWindowVisibility
{
    private static readonly ClaimSet Hide = new();

    public static PropValue<bool> IsHidden => Hide.isHeld;

    public static void AddHide(object? owner)
    {
        if (owner is null)
            GameLog.Error(LogModule.System, "DamageReplayWindowVisibility.AddHide: null owner");
        else
            Hide.Add(owner);
    }

    public static void RemoveHide(object? owner)
    {
        if (owner is not null)
            Hide.Remove(owner);
    }
}
