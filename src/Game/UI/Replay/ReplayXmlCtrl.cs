/*
 * Connects the replay list document to three child components that hold its behaviour; the
 * controller itself only names the markup, the order and the view type.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The list of replays.</summary>
public sealed class ReplayXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "replay_ui.udoc";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(ReplayPanel_ViewBinding);

    /// <summary>
    /// Each child shares the same bound view, so they can work on different elements of one panel
    /// without knowing each other.
    /// </summary>
    public override void OnActivate()
    {
        AddChild<ReplayListXmlComponent>();
        AddChild<ReplayEnableXmlComponent>();
        AddChild<ReplayDeleteAllXmlComponent>();
    }
}

/// <summary>A part of the list of replays.</summary>
public abstract class ReplayXmlComponent : UIChildComponent<ReplayXmlCtrl, ReplayPanel_ViewBinding>;

/// <summary>
/// The fields hold null until the view is bound; the children may use them only afterwards.
/// </summary>
public sealed class ReplayPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock TitleLabel = null!;
    public Button DeleteAllButton = null!;
    public Button CloseButton = null!;
    public ScrollViewer ReplayScroll = null!;
    public Panel ReplayContainer = null!;
    public Control EmptyNotice = null!;
    public Control NotEnabledOverlay = null!;
    public TextBlock NotEnabledLabel = null!;
    public Button EnableButton = null!;
}
