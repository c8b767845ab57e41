using Frontend.Runtime.Impl.GameImpl;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.Impl.WorkshopImpl;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Text;

namespace Frontend.Runtime;

/// <summary>
/// Brings the online layer into the game: its services, its links and the hooks by which the rest reaches them. Comes with the scene
/// "Entry". Without a server nothing is ever sent.
/// </summary>
public sealed class NetworkGameRoot : IManager<NetworkGameRoot>
{
    /// <summary>The GUIDs of packages that every player must have, unless his server says otherwise.</summary>
    public List<string> forceInstallPackages = [];

    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    protected override void OnCreated()
    {
        base.OnCreated();

        // The screen opens in the first frame, perhaps before ours.
        NetworkXmlCtrl.OnInited -= NetworkPanelXmlComponent.AddAll;
        NetworkXmlCtrl.OnInited += NetworkPanelXmlComponent.AddAll;
    }

    protected override void OnFirstFrame()
    {
        IService<LogService>.AddService(new ClientLogService());
        IService<CensorService>.AddService<CensorService>();
        Impl.GameImpl.DelegateHandler.Register();
        AttachComponent<LobbyKcpClientManager>();
        AttachComponent<BattleKcpClientManager>();
        AttachComponent<ChunkBinaryMessageManager>();
        AttachComponent<NetworkChatManager>();
        AttachComponent<WorkshopKcpClientManager>();

        Servers.Choose(CommonDataManager.Instance.GetMiscSetting().serverType);
        ApplyServerAddresses();
        Servers.CurrentChanged += ApplyServerAddresses;
        Impl.WorkshopImpl.DelegateHandler.Register();
        AskForPackages();
        Servers.CurrentChanged += AskForPackages;
    }

    protected override void OnRemoved()
    {
        Servers.CurrentChanged -= ApplyServerAddresses;
        Servers.CurrentChanged -= AskForPackages;
        Impl.GameImpl.DelegateHandler.Unregister();
        Impl.WorkshopImpl.DelegateHandler.Unregister();
        ForceInstallConfigResolver.Forget();
        WorkshopService.ShutDown();
        base.OnRemoved();
    }

    /// <summary>They count from the next connection on.</summary>
    private static void ApplyServerAddresses()
    {
        ServerEntry? server = Servers.Current;
        LobbyKcpClientManager lobby = LobbyKcpClientManager.Instance;
        (lobby.ip, lobby.port) = (server?.lobbyHost ?? "", (ushort)(server?.lobbyPort ?? DefaultPorts.Lobby));
        WorkshopKcpClientManager workshop = WorkshopKcpClientManager.Instance;
        (workshop.ip, workshop.port) = (server?.workshopHost ?? "", (ushort)(server?.workshopPort ?? DefaultPorts.Workshop));
        GameLog.Info(LogModule.Network, $"Set Lobby IP: {lobby.ip}");

        // The chat's lines are another lobby's, and so are the rooms that they invite to.
        NetworkChatManager.Instance.GlobalContexts.Clear();
    }

    /// <summary>Each server has its own list of those that everybody must have.</summary>
    private void AskForPackages()
    {
        if (WorkshopService.IsOnline && !GameDataManager.isGovReviewedVersion)
            ForceInstallConfigResolver.Begin(forceInstallPackages);
    }
}
