namespace Vantrel.Core;

/// <summary>Methods that canvas screens and document screens share.</summary>
internal static class ScreenExtensions
{
    /// <summary>The screen that contains this component, directly or through other components.</summary>
    public static T? FindScreen<T>(this GameComponent part) where T : GameComponent
    {
        GameComponent? parent = part.Parent;
        while (parent is not null and not T)
            parent = parent.Parent;
        return (T?)parent;
    }

    /// <summary>Enables or disables the ticks of a screen. Hidden screens have none.</summary>
    public static void SetEnabled(this GameEntity screen, bool enabled)
    {
        for (int i = 0; i < screen.Components.Count; i++)
            screen.Components[i].SetEnabled(enabled);
    }
}
