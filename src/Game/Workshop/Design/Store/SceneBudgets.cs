namespace Vantrel.Core.Data;

/// <summary>Budgets for units and maps, in pieces of a <see cref="SceneBudget"/>.</summary>
internal static class SceneBudgets
{
    /// <summary>Budget of a vehicle design. Normal designs use a tenth of it.</summary>
    public const long Design = 150_000;

    /// <summary>Budget of a design when it is saved. It is lower than in battles, so that saved designs can be used there.</summary>
    public const long DesignToSave = 140_000;

    /// <summary>
    /// Budgets for what the workshops show. They are higher than in battles, so
    /// that the player can open a design that exceeds its budget, and remove parts.
    /// </summary>
    public const long DesignToShow = 2 * Design, MapToShow = 2 * Map;

    /// <summary>Budget during the assembly in the workshop, which adds boxes for picking parts.</summary>
    public const long DesignInWorkshop = 4 * Design;

    /// <summary>Budget of a unit. The model of a player-built vehicle has a budget of its own.</summary>
    public const long Unit = 1_000_000;

    /// <summary>Budget of a map with all its items.</summary>
    public const long Map = 5_000_000;

    private const float NoticeMilliseconds = 4000;

    /// <summary>Tells the player that a vehicle or map exceeds its budget.</summary>
    public static void ReportExceeded(string name)
    {
        string fault = LocalizationManager.Get("DesignIsTooMuch");
        GameLog.Error(LogModule.DIY, $"'{name}' cannot be built: {fault}");
        GameDialog.ShowToast(LocalizationManager.Format("DesignIsBroken", fault), NoticeMilliseconds);
    }
}
