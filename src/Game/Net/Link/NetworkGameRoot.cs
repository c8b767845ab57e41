using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Text;

namespace Frontend.Runtime;

/// <summary>Brings the online layer into the game: its services, its links and the hooks by which the rest reaches them. Comes with the scene "Entry".</summary>
public sealed class NetworkGameRoot : IManager<NetworkGameRoot>
{
    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    protected override void OnFirstFrame()
    {
        IService<LogService>.AddService(new ClientLogService());
        IService<CensorService>.AddService<CensorService>();
    }
}
