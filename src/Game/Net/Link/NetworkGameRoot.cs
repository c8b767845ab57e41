using Frontend.Runtime.Impl.GameImpl;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Text;

namespace Frontend.Runtime;

/// <summary>
/// Brings the online layer into the game: its services, its links and the hooks by which the rest reaches them. Comes with the scene
/// "Entry". Which servers it speaks to is decided here, once; without any, nothing is ever sent.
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
        LobbyKcpClientManager lobby = AttachComponent<LobbyKcpClientManager>();
        AttachComponent<BattleKcpClientManager>();
        AttachComponent<ChunkBinaryMessageManager>();
        AttachComponent<NetworkChatManager>();

        Servers.Choose(CommonDataManager.Instance.GetMiscSetting().serverType);
        ServerEntry? server = Servers.Current;
        lobby.ip = server?.lobbyHost ?? "";
        lobby.port = (ushort)(server?.lobbyPort ?? ServerEntry.LobbyPort);
        GameLog.Info(LogModule.Network, $"Set Lobby IP: {lobby.ip}");
        StartWorkshop(server);
    }

    protected override void OnRemoved()
    {
        Impl.GameImpl.DelegateHandler.Unregister();
        Impl.WorkshopImpl.DelegateHandler.Unregister();
        ForceInstallConfigResolver.Forget();
        WorkshopService.ShutDown();
        base.OnRemoved();
    }

    private void StartWorkshop(ServerEntry? server)
    {
        WorkshopKcpClientManager workshop = AttachComponent<WorkshopKcpClientManager>();
        workshop.ip = server?.workshopHost ?? "";
        workshop.port = (ushort)(server?.workshopPort ?? ServerEntry.WorkshopPort);
        Impl.WorkshopImpl.DelegateHandler.Register();
        if (WorkshopService.IsOnline && !GameDataManager.isGovReviewedVersion)
            ForceInstallConfigResolver.Begin(forceInstallPackages);
    }
}
