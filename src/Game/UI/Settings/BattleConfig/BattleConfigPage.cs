using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Part of the setup form. No unsubscribing: its elements are destroyed with the screen.</summary>
public abstract class BattleConfigComponent : UIChildComponent<BattleConfigCtrl, BattleConfig_ViewBinding>;

/// <summary>Page that opens in place of the form or the previous page, with its own back button.</summary>
public abstract class BattleConfigPage : BattleConfigComponent
{
    internal abstract Control Root { get; }

    public virtual void Show() => ctrl.OpenPage(this);

    public void Hide() => ctrl.ClosePage(this);

    /// <summary>Closes the page. Called by its back button.</summary>
    internal virtual void GoBack() => Hide();
}
