using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The available vehicles by nation and rank. A click on a vehicle puts it into the garage.</summary>
public sealed class TechTreeXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "techtree_ui.udoc";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(TechTreePanel_ViewBinding);

    public override void OnActivate() => AddChild<TechTreeMainXmlComponent>();
}

public sealed class TechTreePanel_ViewBinding : UdocUIViewResource
{
    public Panel NationBar = null!;
    public Button CloseButton = null!;
    public VirtualizedList TreeList = null!;
    public Border PremiumColumn = null!;
}
