/*
 * Lets the player share the design that is open in a vehicle or map workshop. Share gets the
 * design from the game mode and passes it to Ask, which can also be called directly with a design.
 * Both kinds end in AskToShare, which checks login and name before it asks the player and hands
 * over the upload as the action to confirm.
 */
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.UgcUdoc;

/// <summary>Shares the vehicle that is open in the workshop.</summary>
public sealed class VehicleUgcShareProvider(VehicleDIYGameMode mode) : IUgcShareProvider
{
    private DIYUserDefined? Current => mode.CurUserDefined.Get();

    public UgcCategory GetCategory() => UgcCategory.Vehicle;
    /// <summary>
    /// The pattern is false for a missing design as well as for a null or empty guid.
    /// </summary>
    public bool HasCurrent() => Current is { guid.Length: > 0 };
    public string? GetCurrentName() => Current?.definedName;

    public void Share()
    {
        if (HasCurrent())
            Ask(mode.CreateExportCopy());
    }

    internal static void Ask(DIYUserDefined design)
    {
        // Check the design again: it may have changed since it was saved.
        if (!DesignValidator.ReportIfInvalid(design))
            AskToShare(design.definedName, () => WorkshopService.Instance.UgcMgr.UploadUserVehicle(design));
    }

    internal static void AskToShare(string name, Action share)
    {
        // Only the first obstacle is told: a player who is logged out and has an unnamed design is
        // asked to log in first. The name must not be null.
        string? obstacle = !AccountManager.IsHttpLoginSucceed ? LKUtil.LogInToUse : name.Length == 0 ? "PopSaveFileName" : null;
        if (obstacle is not null)
            GameDialog.Tell(LocalizationManager.Get(obstacle));
        else
            GameDialog.Ask(LocalizationManager.Format("ShareUgcPopup", name), share);
    }
}

/// <summary>Shares the map that is open in the workshop.</summary>
public sealed class MapUgcShareProvider(MapDIYGameMode mode) : IUgcShareProvider
{
    public UgcCategory GetCategory() => UgcCategory.Map;
    public bool HasCurrent() => !string.IsNullOrEmpty(GetCurrentName());
    public string? GetCurrentName() => mode.CurrentMapName.Get();

    /// <summary>
    /// The map is serialized inside the callback, so this happens only once IfComplete runs it.
    /// </summary>
    public void Share() => MapDIYGameMode.IfComplete(() => Ask(mode.SerializeMap()));

    internal static void Ask(DIYMapUserDefined design) => VehicleUgcShareProvider.AskToShare(design.definedName, () => WorkshopService.Instance.UgcMgr.UploadMapUserDefine(design));
}
