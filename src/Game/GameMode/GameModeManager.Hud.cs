namespace Vantrel.Core;

// The screens and the context of the battle HUD. Systems that take over the view add claims; the newest claim applies.
public sealed partial class GameModeManager
{
    private readonly List<(object Owner, EBattleHudContext Context)> _hudClaims = [];

    public PropValue<EBattleHudContext> HudContext { get; } = new(EBattleHudContext.Driving);

    private static readonly UDocUIEnum[] BattleDisplays = [UDocUIEnum.GAME_MODE_PANEL, UDocUIEnum.GAME_MODE_MENU, UDocUIEnum.NAMEPLATE_PANEL];

    /// <summary>Opens the HUD screens that every battle has.</summary>
    /// <param name="onComplete">Called when all screens are open.</param>
    public void LoadBattleUI(Action? onComplete)
    {
        int left = BattleDisplays.Length;
        foreach (UDocUIEnum display in BattleDisplays)
        {
            UDocUIManager.Instance.ShowGameComponentUI(display, _ =>
            {
                if (--left == 0)
                    onComplete?.Invoke();
            });
        }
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

    /// <summary>Closes the screens that <see cref="LoadBattleUI"/> opened.</summary>
    public static void CloseBattleUI() => Array.ForEach(BattleDisplays, UDocUIManager.Instance.RemoveUI);

    private bool RemoveClaim(object owner) => _hudClaims.RemoveAll(claim => ReferenceEquals(claim.Owner, owner)) > 0;

    private void ResolveHudContext() => HudContext.Set(_hudClaims.Count > 0 ? _hudClaims[^1].Context : EBattleHudContext.Driving);
}
