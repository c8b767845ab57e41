/*
 * Connects the game's static hooks to the workshop. Register sets the hooks for initializing and
 * unsubscribing in any case, and those for sharing, importing and mod packages only when the
 * workshop is online. Most hooks are lambdas that look up the workshop service when they are
 * called, not when they are set. Unregister sets the delegates and the share provider resolver
 * back to null.
 */
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using Frontend.Runtime.Impl.WorkshopImpl.UI.UgcUdoc;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl;

/// <summary>Sets the delegates through which the rest of the game calls the workshop.</summary>
public static class DelegateHandler
{
    public static void Register()
    {
        NetworkDelegateUtil.WorkshopInitializeDelegate = WorkshopService.AsyncInitialize;
        NetworkDelegateUtil.WorkshopUnsubscribeDelegate = static folder => WorkshopService.Registered?.Remote.UnsubscribeFolder(folder);
        // Offline, only the two delegates above are set, so the others keep the value they had,
        // such as null after Unregister.
        if (!WorkshopService.IsOnline)
            return;

        // Comparing with true turns the null of an unregistered service into false, so the files
        // then count as not installed.
        NetworkDelegateUtil.CheckAllForceFilesInstalledDelegate = static () => WorkshopService.Registered?.Remote.CheckAllForceFilesInstalled() == true;
        NetworkDelegateUtil.UploadUserVehicleDelegate = VehicleUgcShareProvider.Ask;
        NetworkDelegateUtil.UploadMapUserDefineDelegate = MapUgcShareProvider.Ask;
        NetworkDelegateUtil.OpenUgcDelegate = UgcXmlCtrl.Open;
        NetworkDelegateUtil.ImportUgcDelegate = static code => WorkshopService.Instance.UgcMgr.ImportUgc(code);
        // Unlike the lambdas, this uses the account manager at once, so it must exist before an
        // online Register.
        AccountManager.Instance.MapShareSource = new ServerMapShares();
        // The type of the game mode decides what can be shared. Each call creates a new provider
        // around the given mode, and a mode other than the two workshops gets null.
        UgcShareProviderRegistry.Resolver = static mode => mode switch
        {
            VehicleDIYGameMode vehicle => new VehicleUgcShareProvider(vehicle),
            MapDIYGameMode map => new MapUgcShareProvider(map),
            _ => null
        };
        NetworkDelegateUtil.SubscribeModPackageDelegate = HandleSubscribeModPackage;
        // The guid is handed to the screen through the callback, as the package whose details are
        // pending.
        NetworkDelegateUtil.ShowModPackageDelegate = static guid =>
            UDocUIManager.Instance.ShowGameComponentUI<NetWorkshopXmlCtrl>(UDocUIEnum.NET_WORKSHOP, screen => screen.PendingDetailGuid = guid);
        NetworkDelegateUtil.QueryFeaturedModPackagesDelegate = SendWorkshopMessageHelper.CmdQueryFeaturedModPackage;
    }

    /// <summary>Clears the delegates when the game ends, since another game may start in the same process.</summary>
    public static void Unregister()
    {
        // Clearing is unconditional: after an offline start it also covers delegates that were not
        // set.
        NetworkDelegateUtil.WorkshopInitializeDelegate = null;
        NetworkDelegateUtil.WorkshopUnsubscribeDelegate = null;
        NetworkDelegateUtil.CheckAllForceFilesInstalledDelegate = null;
        NetworkDelegateUtil.SubscribeModPackageDelegate = null;
        NetworkDelegateUtil.QueryFeaturedModPackagesDelegate = null;
        NetworkDelegateUtil.UploadUserVehicleDelegate = null;
        NetworkDelegateUtil.UploadMapUserDefineDelegate = null;
        NetworkDelegateUtil.OpenUgcDelegate = null;
        NetworkDelegateUtil.ImportUgcDelegate = null;
        UgcShareProviderRegistry.Resolver = null;
        NetworkDelegateUtil.ShowModPackageDelegate = null;
    }

    /// <summary>
    /// Wraps the guid in a list of one package for the first asset target, which must therefore
    /// exist. The call returns without waiting for the download.
    /// </summary>
    private static void HandleSubscribeModPackage(string guid) =>
        WorkshopService.Instance.Remote.DownloadAll([new ModPackageFileMeta { Guid = guid, Platform = LobbyExtension.AssetTargets[0] }]).Forget("Subscribing");
}
