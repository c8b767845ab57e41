namespace Vantrel.Engine;

/// <summary>Groups of screens, from bottom to top. They count before the screens' own order.</summary>
public enum UiBand
{
    /// <summary>Displays of the player's vehicle or soldier, and icons over objects of the scene.</summary>
    Vehicle,

    /// <summary>Overlays of the battle.</summary>
    Battle,

    /// <summary>All other screens.</summary>
    Screens,

    /// <summary>Screens that must be visible whatever is open: dialogs, loading, the log.</summary>
    Top
}
