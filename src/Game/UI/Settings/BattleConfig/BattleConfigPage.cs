using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A part of the setup form. Its elements go with the screen, and so do the handlers that it has put on them.</summary>
public abstract class BattleConfigComponent : UIChildComponent<BattleConfigCtrl, BattleConfig_ViewBinding>;

/// <summary>Opens in place of the form, or of the page before it, and has a way back of its own.</summary>
public abstract class BattleConfigPage : BattleConfigComponent
{
    internal abstract Control Root { get; }

    public virtual void Show() => ctrl.OpenPage(this);

    public void Hide() => ctrl.ClosePage(this);

    /// <summary>What its back button and the back key do.</summary>
    internal virtual void GoBack() => Hide();
}
