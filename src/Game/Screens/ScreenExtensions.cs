namespace Vantrel.Core;

/// <summary>What both kinds of screens do with their parts.</summary>
internal static class ScreenExtensions
{
    /// <summary>The screen that a part was added to, by itself or through other parts.</summary>
    public static T? FindScreen<T>(this GameComponent part) where T : GameComponent
    {
        GameComponent? parent = part.Parent;
        while (parent is not null and not T)
            parent = parent.Parent;
        return (T?)parent;
    }

    /// <summary>Hidden screens take no part in the ticks.</summary>
    public static void SetEnabled(this GameEntity screen, bool enabled)
    {
        for (int i = 0; i < screen.Components.Count; i++)
            screen.Components[i].SetEnabled(enabled);
    }
}
