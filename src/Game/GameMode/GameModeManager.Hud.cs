namespace Vantrel.Core;

// What the displays of the battle show. Whoever takes over the view claims it, and the newest claim holds.
public sealed partial class GameModeManager
{
    private readonly List<(object Owner, EBattleHudContext Context)> _hudClaims = [];

    public PropValue<EBattleHudContext> HudContext { get; } = new(EBattleHudContext.Driving);

    /// <summary>Opens the displays that every battle has.</summary>
    /// <param name="onComplete">Called when the first of them is there.</param>
    public void LoadBattleUI(Action? onComplete)
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_MODE_PANEL, _ => onComplete?.Invoke());
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_MODE_MENU);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NAMEPLATE_PANEL);
    }

    /// <summary>Adds a claim, or renews the owner's earlier one.</summary>
    public void EnterHudContext(object owner, EBattleHudContext context)
    {
        RemoveClaim(owner);
        _hudClaims.Add((owner, context));
        ResolveHudContext();
    }

    public void ExitHudContext(object owner)
    {
        if (RemoveClaim(owner))
            ResolveHudContext();
    }

    public void ClearHudClaims()
    {
        _hudClaims.Clear();
        ResolveHudContext();
    }

    /// <summary>What <see cref="LoadBattleUI"/> has opened.</summary>
    public static void CloseBattleUI()
    {
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_MODE_PANEL);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_MODE_MENU);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.NAMEPLATE_PANEL);
    }

    private bool RemoveClaim(object owner) => _hudClaims.RemoveAll(claim => ReferenceEquals(claim.Owner, owner)) > 0;

    private void ResolveHudContext() => HudContext.Set(_hudClaims.Count > 0 ? _hudClaims[^1].Context : EBattleHudContext.Driving);
}
