namespace Vantrel.Core;

/// <summary>Shows who plays.</summary>
public sealed class GarageProfileXmlComponent : GarageXmlComponent
{
    public override void OnActivate() => RefreshProfile();

    public override void BindL10n() => view.NickNameLabel.Text = CommonDataManager.Instance.GetNickName();

    public override void AddListeners()
    {
        base.AddListeners();
        VtrEventManager.AddListener<GarageProfileChangedEvent>(OnProfileChanged);
        AccountManager.Instance.SessionRevision.OnValueChanged += OnSessionChanged;
    }

    public override void RemoveListeners()
    {
        VtrEventManager.RemoveListener<GarageProfileChangedEvent>(OnProfileChanged);
        AccountManager.Instance.SessionRevision.OnValueChanged -= OnSessionChanged;
        base.RemoveListeners();
    }

    private void OnProfileChanged(GarageProfileChangedEvent change) => AsyncRefreshAvatar().Forget("The player's portrait");
    private void OnSessionChanged(int before, int now) => RefreshProfile();

    private void RefreshProfile()
    {
        BindL10n();
        AsyncRefreshAvatar().Forget("The player's portrait");
    }

    private async Task AsyncRefreshAvatar()
    {
        if (!CrewManager.Instance.TryGetCrew(CommonDataManager.Instance.GetAvatarInfo().avatar, out CrewData? crew))
        {
            view.Avatar.Sprite = null;
            return;
        }

        Texture? portrait = await CrewManager.Instance.AsyncLoadBasicAvatar(crew);
        if (IsAlive && portrait is not null)
            view.Avatar.Sprite = UiSprite.Of(portrait);
    }
}
