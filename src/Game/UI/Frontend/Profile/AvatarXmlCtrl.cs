using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>What the game shows of the player: portrait, flag, title and motto. Each choice is stored at once.</summary>
public sealed class AvatarXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "avatar_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(AvatarPanel_ViewBinding);

    public override void OnActivate()
    {
        AddChild<AvatarTabXmlComponent>();
        AddChild<AvatarInfoXmlComponent>();
        AddChild<AvatarListXmlComponent>();
        AddChild<AvatarFlagXmlComponent>();
        AddChild<AvatarTitleXmlComponent>();
    }
}

/// <summary>A part of the profile screen.</summary>
public abstract class AvatarXmlComponent : UIChildComponent
{
    protected AvatarPanel_ViewBinding view => (AvatarPanel_ViewBinding)RootUI.ViewResource;
    protected AvatarXmlCtrl ctrl => (AvatarXmlCtrl)RootUI;

    protected static ClientAvatarInfo Record => CommonDataManager.Instance.GetAvatarInfo();

    /// <summary>The name of its nation, or else its code. A country that was called otherwise in the time of its vehicles has a name of its own.</summary>
    protected static string NameOf(Flag flag) => LocalizationManager.LanguageKey.GetValueOrDefault($"FLAG_{flag.flagName}")
        ?? (Enum.TryParse(flag.flagName, ignoreCase: true, out NationType nation) ? nation.GetDisplayName() : flag.flagName);

    public override void AddListeners()
    {
        base.AddListeners();
        VtrEventManager.AddListener<GarageProfileChangedEvent>(OnProfileChanged);
        Refresh();
    }

    public override void RemoveListeners()
    {
        VtrEventManager.RemoveListener<GarageProfileChangedEvent>(OnProfileChanged);
        base.RemoveListeners();
    }

    /// <summary>Shows what is stored now.</summary>
    protected virtual void Refresh() { }

    private void OnProfileChanged(GarageProfileChangedEvent change) => Refresh();
}

public sealed class AvatarPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public Button AvatarTabButton = null!;
    public Button FlagTabButton = null!;
    public Button TitleTabButton = null!;
    public Icon CurrentAvatar = null!;
    public TextBlock NickNameLabel = null!;
    public TextBlock AchievementTitleLabel = null!;
    public Icon CurrentFlag = null!;
    public TextBlock FlagNameLabel = null!;
    public TextField MottoField = null!;
    public Control AvatarScroll = null!;
    public Panel AvatarGrid = null!;
    public Control FlagScroll = null!;
    public Panel FlagGrid = null!;
    public Control TitleScroll = null!;
    public Panel TitleContainer = null!;
}
