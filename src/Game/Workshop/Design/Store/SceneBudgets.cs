namespace Vantrel.Core.Data;

/// <summary>How much strangers may build, in pieces of a <see cref="SceneBudget"/>.</summary>
internal static class SceneBudgets
{
    /// <summary>For a vehicle of parts. Honest ones take a tenth of it.</summary>
    public const long Design = 150_000;

    /// <summary>What passes in the workshop passes everywhere.</summary>
    public const long DesignToSave = 140_000;

    /// <summary>The workshops also show what is too much, or its builder could take nothing off it.</summary>
    public const long DesignToShow = 2 * Design, MapToShow = 2 * Map;

    /// <summary>While it is put together in the workshop, which makes more, by which the player finds the parts.</summary>
    public const long DesignInWorkshop = 4 * Design;

    /// <summary>For a unit, besides the model of a design, which has its own.</summary>
    public const long Unit = 1_000_000;

    /// <summary>For a map, with all that stands on it.</summary>
    public const long Map = 5_000_000;

    private const float NoticeMilliseconds = 4000;

    /// <summary>Whoever meets what takes more than that reads so.</summary>
    public static void ReportExceeded(string name)
    {
        string fault = LocalizationManager.Get("DesignIsTooMuch");
        GameLog.Error(LogModule.DIY, $"'{name}' cannot be built: {fault}");
        GameDialog.ShowToast(LocalizationManager.Format("DesignIsBroken", fault), NoticeMilliseconds);
    }
}
