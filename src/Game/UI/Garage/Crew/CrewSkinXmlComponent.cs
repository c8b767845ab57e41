/*
 * Lists a commander's outfits in an overlay and stores the chosen one. The show event rebuilds the
 * list: the default outfit first, then skinContents in order. A click on an open card saves the
 * index, drops the outdated thumbnail, announces the change and hides the overlay through the hide
 * event.
 */
using Avalonia.Controls;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Outfits of a commander, unlocked by friendship.</summary>
public sealed class CrewSkinXmlComponent : CrewXmlComponent
{
    public override void OnActivate() => view.SkinCloseButton.Click += static (_, _) => Hide();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<CrewShowSkinUIEvent>(HandleShowSkinUIEvent);
        Listen<CrewHideSkinUIEvent>(_ => view.SkinOverlay.IsVisible = false);
    }

    private static void Hide() => VtrEventManager.FastDispatchEvent<CrewHideSkinUIEvent>();

    private void HandleShowSkinUIEvent(CrewShowSkinUIEvent request)
    {
        CrewData crew = request.CrewData!;
        ShowFriendship(crew, view.SkinFriendshipLabel, view.SkinFriendshipFill);
        view.SkinList.Children.Clear();
        // The default outfit needs 0 friendship and has CommanderState.NoSkin as its index. The
        // others use their position in skinContents, so the order of that list gives stored
        // indexes their meaning.
        AddSkinItem(crew, new CrewSkinInfo(LocalizationManager.Get("Default"), CommanderState.NoSkin, 0, crew.inGameAvatarTex));
        foreach ((int index, SkinContent skin) in crew.skinContents.Index())
            AddSkinItem(crew, new CrewSkinInfo(skin.skinName.GetDisplayName(), index, skin.friendshipRequirement, skin.inGameAvatarTex));
        view.SkinOverlay.IsVisible = true;
    }

    private void AddSkinItem(CrewData crew, CrewSkinInfo skin)
    {
        // Reaching the requirement is enough: with a requirement of 50, friendship 49 is locked
        // and 50 is open. The click handler keeps this result until the next show event rebuilds
        // the cards.
        bool isLocked = crew.GetFriendShip() < skin.friendshipRequirement;
        var card = (Button)ctrl.GetTemplate("tpl-skin-item")!.CloneInto(view.SkinList);
        card.Classes.Set("g-selected", AchievementManager.Instance.GetCommanderSkinIndex(crew.guid) == skin.index);
        card.Part<TextBlock>("skin-title").Text = skin.skinName;
        card.Part<TextBlock>("skin-friendship").Text = $"{skin.friendshipRequirement}";
        card.Part<Control>("skin-locked").IsVisible = isLocked;
        card.Part<Icon>("skin-avatar").ShowPortrait(CrewManager.Instance.AsyncLoadInGameAvatarAssetProp(skin.inGameAvatarTex));
        // A locked card stays clickable, unlike a locked skill, so that a toast can tell the
        // player why it does not apply.
        card.Click += (_, _) =>
        {
            if (isLocked)
                GameDialog.ShowToast(LocalizationManager.Get("FriendshipNotSatisfied"));
            else
                ApplySkin(crew, skin.index);
        };
    }

    private static void ApplySkin(CrewData crew, int index)
    {
        // The index has to be stored before the thumbnail is dropped and the event goes out, so
        // that whoever reloads a picture in response finds the new outfit.
        AchievementManager.Instance.SetCommanderSkinIndex(crew.guid, index);
        AchievementManager.Instance.SaveStorage();

        // Discard the thumbnail of the commander as a soldier, which shows the old outfit.
        ThumbnailCacheManager.Instance.Forget([crew.vrmCharacterGuid]);
        VtrEventManager.DispatchEvent(new CrewSkinChangedEvent { CrewGuid = crew.guid });
        Hide();
    }

    private sealed record CrewSkinInfo(string skinName, int index, int friendshipRequirement, AssetProp inGameAvatarTex);
}
