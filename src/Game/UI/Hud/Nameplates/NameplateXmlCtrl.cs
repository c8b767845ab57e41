namespace Vantrel.Core;

/// <summary>The nameplates over vehicles and soldiers.</summary>
public sealed class NameplateXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "nameplate_ui.udoc";
    public override int GetUIOrder() => 19;
    public override Type GetViewType() => typeof(NameplatePanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<NameplateXmlComponent>();
}

/// <summary>Has no named elements: code creates a plate for each unit.</summary>
public sealed class NameplatePanel_ViewBinding : UdocUIViewResource;

/// <summary>What plates show, by the rules of the battle and the player's settings.</summary>
public readonly record struct NameplateStyle(bool HpBar, bool HpText, bool Damage);
