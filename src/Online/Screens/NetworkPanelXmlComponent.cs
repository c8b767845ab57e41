/*
 * Gives the parts of the lobby's layer shared access to its controller and view, and holds the
 * list of parts to create. AddAll is meant to be set as the OnInited callback, which runs when the
 * layer activates; a new part has to be added there to appear.
 */
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>Base class for parts of the lobby's screen.</summary>
public abstract class NetworkPanelXmlComponent : UIChildComponent<NetworkXmlCtrl, NetworkPanel_ViewBinding>
{
    /// <summary>Adds all parts. For <see cref="NetworkXmlCtrl.OnInited"/>.</summary>
    public static void AddAll(NetworkXmlCtrl screen)
    {
        screen.AddChild<NetworkRoomXmlComponent>();
        screen.AddChild<NetworkMatchXmlComponent>();
        screen.AddChild<NetworkPlayerXmlComponent>();
        screen.AddChild<NetworkVersionXmlComponent>();
        screen.AddChild<NetworkMaintainXmlComponent>();
        screen.AddChild<NetworkEulaXmlComponent>();
        screen.AddChild<NetworkBeReportXmlComponent>();
        screen.AddChild<NetworkRepeatedLoginXmlComponent>();
        screen.AddChild<NetworkSettingXmlComponent>();
        screen.AddChild<NetworkOverlapXmlComponent>();
    }
}
