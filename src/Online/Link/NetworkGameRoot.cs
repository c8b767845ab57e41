using Frontend.Runtime.Impl.GameImpl;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.Impl.WorkshopImpl;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Text;

namespace Frontend.Runtime;

/// <summary>
/// Entry point of the online layer: registers its services, connections and delegates. Created with the scene "Entry". Without a server it
/// sends nothing.
/// </summary>
public sealed class NetworkGameRoot : IManager<NetworkGameRoot>
{
    /// <summary>The game's own list of required packages, by GUID. A list from the server replaces it.</summary>
    public List<string> forceInstallPackages = [];

    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    protected override void OnCreated()
    {
        base.OnCreated();

        // Subscribe here, not in the first frame: the screen opens in that frame, perhaps before this component's turn.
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

    /// <summary>Applies the server's addresses, which are used from the next connection on.</summary>
    private static void ApplyServerAddresses()
    {
        ServerEntry? server = Servers.Current;
        LobbyKcpClientManager lobby = LobbyKcpClientManager.Instance;
        (lobby.ip, lobby.port) = (server?.lobbyHost ?? "", (ushort)(server?.lobbyPort ?? DefaultPorts.Lobby));
        WorkshopKcpClientManager workshop = WorkshopKcpClientManager.Instance;
        (workshop.ip, workshop.port) = (server?.workshopHost ?? "", (ushort)(server?.workshopPort ?? DefaultPorts.Workshop));
        GameLog.Info(LogModule.Network, $"Set Lobby IP: {lobby.ip}");

        // Clear the chat: its messages, and the rooms in its invitations, belong to the previous lobby.
        NetworkChatManager.Instance.GlobalContexts.Clear();
    }

    /// <summary>Asks the server for its list of required packages.</summary>
    private void AskForPackages()
    {
        if (WorkshopService.IsOnline && !GameDataManager.isGovReviewedVersion)
            ForceInstallConfigResolver.Begin(forceInstallPackages);
    }
}
