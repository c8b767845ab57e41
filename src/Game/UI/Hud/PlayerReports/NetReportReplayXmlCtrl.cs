using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Overlay for reviewing a reported player's battle: the player's name, and the verdict buttons.</summary>
public sealed class NetReportReplayXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "netreportreplay_ui.udoc";
    public override int GetUIOrder() => 24;
    public override Type GetViewType() => typeof(NetReportReplayPanel_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<NetReportReplayMainXmlComponent>();
}

public sealed class NetReportReplayPanel_ViewBinding : UdocUIViewResource
{
    public Control Root = null!;
    public Control Banner = null!;
    public TextBlock ReportLabel = null!;
    public TextBlock NickNameLabel = null!;
    public Control ActionBar = null!;
    public Button AgreeBanButton = null!;
    public Button DisagreeBanButton = null!;
    public Button BanButton = null!;
}

/// <summary>Buttons for the verdict. Each asks for confirmation, and then the game mode carries the verdict out.</summary>
public sealed class NetReportReplayMainXmlComponent : UIChildComponent<NetReportReplayXmlCtrl, NetReportReplayPanel_ViewBinding>
{
    public override void OnActivate()
    {
        view.AgreeBanButton.Click += (_, _) => Ask<NetReportReplayAgreeBanEvent>(LocalizationManager.Get("AgreeBan"));
        view.DisagreeBanButton.Click += (_, _) => Ask<NetReportReplayDisagreeBanEvent>(LocalizationManager.Get("DisagreeBan"));
        view.BanButton.Click += (_, _) => Ask<NetReportReplayBanEvent>(LocalizationManager.Get("BanPlayer"));
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NetReportReplaySetDataEvent>(HandleSetData);
    }

    private void HandleSetData(NetReportReplaySetDataEvent data)
    {
        view.NickNameLabel.Text = data.NickName;
        view.BanButton.IsVisible = data.IsShowBan;
    }

    private void Ask<T>(string question) where T : IVtrEvent, new() => GameDialog.Ask(question, VtrEventManager.FastDispatchEvent<T>, AliveToken);
}
