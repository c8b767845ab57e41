namespace Vantrel.Core;

public enum EViewSessionKind { Killcam = 0, Observer = 1, Photo = 2, FreeLook = 3, DeathFreeCam = 4, RtsCommand = 5, Takeover = 6 }

/// <summary>
/// Registry of the sessions that take the player's view away from his own unit. Some kinds exclude each other,
/// and most bring their own displays.
/// </summary>
public static class ViewSessionService
{
    private static readonly List<(object Owner, EViewSessionKind Kind)> Sessions = [];

    public static bool HasAnySession => Sessions.Count > 0;

    public static bool IsActive(EViewSessionKind kind) => Sessions.Exists(session => session.Kind == kind);

    public static bool CanBegin(EViewSessionKind kind) => kind switch
    {
        EViewSessionKind.Killcam or EViewSessionKind.DeathFreeCam or EViewSessionKind.RtsCommand => true,
        EViewSessionKind.Photo => !HasAnySession,
        _ => !Sessions.Exists(static session =>
            session.Kind is EViewSessionKind.Observer or EViewSessionKind.Photo or EViewSessionKind.FreeLook or EViewSessionKind.Takeover)
    };

    /// <summary>Begins a session in place of the owner's earlier one. Returns false and changes nothing if a session excludes it.</summary>
    /// <param name="owner">The owner of the session.</param>
    /// <param name="kind">The kind of session.</param>
    /// <param name="presentHud">Shows the displays at once, and not on <see cref="PresentHud"/>.</param>
    public static bool TryBegin(object owner, EViewSessionKind kind, bool presentHud)
    {
        if (!CanBegin(kind))
            return false;

        bool hadOne = Remove(owner);
        Sessions.Add((owner, kind));
        if (presentHud)
            PresentHud(owner);
        else if (hadOne)
            GameModeManager.Instance.ExitHudContext(owner);
        return true;
    }

    public static void End(object owner)
    {
        if (Remove(owner) && GameModeManager.IsValid)
            GameModeManager.Instance.ExitHudContext(owner);
    }

    /// <summary>Shows the displays that belong to the owner's session.</summary>
    public static void PresentHud(object owner)
    {
        int index = Sessions.FindIndex(session => ReferenceEquals(session.Owner, owner));
        if (index < 0)
            return;

        EBattleHudContext context = HudContextOf(Sessions[index].Kind);
        if (context == EBattleHudContext.Driving)
            GameModeManager.Instance.ExitHudContext(owner);
        else
            GameModeManager.Instance.EnterHudContext(owner, context);
    }

    public static EBattleHudContext HudContextOf(EViewSessionKind kind) => kind switch
    {
        EViewSessionKind.Killcam => EBattleHudContext.Killcam,
        EViewSessionKind.Observer => EBattleHudContext.Observer,
        EViewSessionKind.Photo => EBattleHudContext.Photo,
        EViewSessionKind.DeathFreeCam => EBattleHudContext.FreeCamera,
        EViewSessionKind.RtsCommand => EBattleHudContext.RtsCommand,
        _ => EBattleHudContext.Driving
    };

    /// <summary>Forgets all sessions. Called when a game mode begins or ends.</summary>
    public static void Reset()
    {
        Sessions.Clear();
        GameModeManager.Instance.ClearHudClaims();
    }

    private static bool Remove(object owner)
    {
        int index = Sessions.FindLastIndex(session => ReferenceEquals(session.Owner, owner));
        if (index < 0)
            return false;

        Sessions.RemoveAt(index);
        return true;
    }
}
