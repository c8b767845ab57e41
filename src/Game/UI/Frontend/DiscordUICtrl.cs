/*
 * Shows an invitation to the community over the garage and remembers on the device that it was
 * shown. ShowOnce opens the screen, whose only child component wires the two buttons and hides the
 * image each frame while another screen or sheet is open. Both buttons end by removing the screen.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Invitation to the community.</summary>
public sealed class DiscordUICtrl : CanvasGameComponent
{
    private const string ShownKey = "DISCORD_INVITE_V2";

    public override string GetLoadPath() => "discord.ui";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(DiscordPanel_UIViewResource);

    /// <summary>Shows the invitation, normally once per device. Call this whenever the garage opens.</summary>
    public static void ShowOnce()
    {
        // An empty community address or a stored key keeps the invitation away. The key is written
        // in the callback of the show call, so a call that stops at this check stores nothing.
        if (UrlConst.Community.url.Length > 0 && !KeyValueStore.Shared.Has(ShownKey))
            UIManager.Instance.ShowGameComponentUI(UIEnum.DISCORD_UI, static _ => KeyValueStore.Shared.Set(ShownKey, 1));
    }

    public override void OnActivate() => AddChild<DiscordUICompoent>();
}

public sealed class DiscordUICompoent : CanvasChildComponent, IUpdatable
{
    private DiscordPanel_UIViewResource view => (DiscordPanel_UIViewResource)RootUI.ViewResource;

    public override void OnActivate()
    {
        view.close.Click += static (_, _) => Close();
        view.join.Click += static (_, _) =>
        {
            UrlConst.JumpCommunity();
            Close();
        };
    }

    /// <summary>Hides the invitation while another screen is open, since it would cover that screen's buttons.</summary>
    public void Update(float dt) => view.image.IsVisible = !GarageManager.HasScreenOpen && !UDocUIManager.Instance.IsSheetOpen;

    private static void Close() => UIManager.Instance.RemoveUI(UIEnum.DISCORD_UI);
}

public sealed class DiscordPanel_UIViewResource : UIViewResource
{
    [At("Image")] public Control image = null!;
    [At("Image/#btn_Join")] public Button join = null!;
    [At("Image/#btn_Close")] public Button close = null!;
}
