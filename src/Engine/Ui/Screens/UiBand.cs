namespace Vantrel.Engine;

/// <summary>Which screens lie above which, whatever their own order is.</summary>
public enum UiBand
{
    /// <summary>What belongs to the own vehicle.</summary>
    Vehicle,

    /// <summary>Overlays of the battle.</summary>
    Battle,

    /// <summary>All other screens.</summary>
    Screens,

    /// <summary>What must be seen whatever is open: dialogs, loading, the log.</summary>
    Top
}
