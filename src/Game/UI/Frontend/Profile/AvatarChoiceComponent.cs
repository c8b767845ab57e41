using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Base of the pages of the profile screen on which the player selects one item: a portrait, a flag or a title.</summary>
public abstract class AvatarChoiceComponent : AvatarXmlComponent
{
    protected abstract Panel Items { get; }
    protected abstract string ChosenGuid { get; }

    /// <param name="store">Called to store the item with this GUID as the player's choice.</param>
    protected Button AddItem(string template, string guid, Action<string> store)
    {
        var item = (Button)ctrl.GetTemplate(template)!.CloneInto(Items);
        item.Tag = guid;
        item.Click += (_, _) =>
        {
            store(guid);
            VtrEventManager.FastDispatchEvent<GarageProfileChangedEvent>();
        };
        return item;
    }

    protected override void Refresh()
    {
        foreach (Control item in Items.Children)
            item.Classes.Set("g-selected", (string?)item.Tag == ChosenGuid);
    }
}

/// <summary>The portraits of the commanders.</summary>
public sealed class AvatarListXmlComponent : AvatarChoiceComponent
{
    protected override Panel Items => view.AvatarGrid;
    protected override string ChosenGuid => Record.avatar;

    public override void OnActivate()
    {
        foreach (CrewData crew in CrewManager.Instance.GetCrews())
        {
            Button item = AddItem("tpl-avatar-item", crew.guid, static guid => CommonDataManager.Instance.SetAvatar(guid, AchievementManager.Instance.GetCommanderSkinIndex(guid)));
            item.Part<Icon>("thumb").ShowPortrait(crew);
        }
    }
}

public sealed class AvatarFlagXmlComponent : AvatarChoiceComponent
{
    protected override Panel Items => view.FlagGrid;
    protected override string ChosenGuid => Record.nationFlag;

    public override void OnActivate()
    {
        foreach (Flag flag in FlagManager.Instance.GetFlags())
        {
            Button item = AddItem("tpl-flag-item", flag.guid, CommonDataManager.Instance.SetFlag);
            item.Part<Icon>("icon").Sprite = UiSprite.Of(flag.GetIconFromYear(0));
            item.Part<TextBlock>("name").Text = NameOf(flag);
        }
    }
}

/// <summary>The titles, each with the reason for which it is given. The player can only select titles that he has earned.</summary>
public sealed class AvatarTitleXmlComponent : AvatarChoiceComponent
{
    protected override Panel Items => view.TitleContainer;
    protected override string ChosenGuid => Record.avatarTitle;

    public override void OnActivate()
    {
        AvatarTitleManager titles = AvatarTitleManager.Instance;
        titles.RefreshConditions();
        foreach (AvatarTitle title in titles.GetAvatarTitles())
        {
            if (!title.conditionRef.TryGetStatic(out AbstractAvatarTitleCondition? condition))
                continue;

            Button item = AddItem("tpl-title-item", title.guid, CommonDataManager.Instance.SetAvatarTitle);
            item.Part<TextBlock>("title-name").Text = title.title.GetDisplayName();
            item.Part<TextBlock>("title-condition").Text = condition.GetConditionDescription();
            item.IsEnabled = item.Part<Control>("title-state").IsVisible = titles.IsAvatarTitleUnlocked(title.guid);
            item.Part<Control>("lock-icon").IsVisible = !item.IsEnabled;
        }
    }
}
