using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

namespace Frontend.Runtime;

/// <inheritdoc cref="IOnlineLayer"/>
public sealed class OnlineLayer : IOnlineLayer
{
    /// <summary>Makes the online layer available. Must be called before the game begins.</summary>
    public static void Register() => IOnlineLayer.Registered = new OnlineLayer();

    public void AddScreens(Dictionary<UDocUIEnum, Type> documents)
    {
        documents.Add(UDocUIEnum.NETWORK_PANEL, typeof(NetworkXmlCtrl));
        documents.Add(UDocUIEnum.NET_WORKSHOP, typeof(NetWorkshopXmlCtrl));
        documents.Add(UDocUIEnum.UGC_PANEL, typeof(UgcXmlCtrl));
    }

    public void AddGarageParts(GarageXmlCtrl garage) => garage.AddChild<NetWorkshopRedDotComponent>();
}
