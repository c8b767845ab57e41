namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>
/// The workshop's screen: packages, downloads and prompts. It stays open; closing it hides the part that covers other screens.
/// </summary>
[StoredName("Vantrel.Core.NetWorkshopXmlCtrl")]
public sealed class NetWorkshopXmlCtrl : UIGameComponent
{
    /// <summary>The package whose page opens together with the screen.</summary>
    public string PendingDetailGuid = "";

    /// <summary>Whether the list is already filled with the packages that contain some missing content.</summary>
    public bool IsSharedContentQuery;

    public override string GetLoadPath() => "networkshopu_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(NetWorkshop_ViewBinding);
    public override bool IsRecycle() => true;

    public override void OnActivate()
    {
        AddChild<NetWorkshopMainXmlComponent>();
        AddChild<NetWorkshopDetailXmlComponent>();
        AddChild<NetWorkshopBrowseXmlComponent>();
        AddChild<NetWorkshopDownloadXmlComponent>();
        AddChild<NetWorkshopExtraFileXmlComponent>();
        AddChild<NetWorkshopVersionXmlComponent>();
        AddChild<NetWorkshopProgressXmlComponent>();
    }
}

public abstract class NetWorkshopXmlComponent : UIChildComponent<NetWorkshopXmlCtrl, NetWorkshop_ViewBinding>
{
    protected static WorkshopService Service => WorkshopService.Instance;

    protected static string Text(string key) => LocalizationManager.Get(key);

    /// <summary>The size as a text in MB. Small packages are shown with at least 0.1 MB.</summary>
    protected static string SizeOf(long bytes) => $"{Math.Max(0.1, bytes / 1024.0 / 1024):0.#} {Text("mb")}";

    protected static string Megabytes(long bytes, string format) => (bytes / 1024.0 / 1024).ToString(format);
}
