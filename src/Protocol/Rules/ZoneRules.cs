namespace Vantrel.Protocol;

/// <summary>Rules for capturing zones and for their points, offline and on a server.</summary>
public static class ZoneRules
{
    /// <summary>The progress at which a zone is taken.</summary>
    public const float Taken = 1;

    /// <summary>Progress that a unit makes in a second: it takes an empty zone in ten.</summary>
    public const float CaptureSpeed = 0.1f;

    /// <summary>Speed at which an enemy wears a zone down, as a part of the speed at which it would take an empty one.</summary>
    public const float RetreatSpeed = 0.5f;

    /// <summary>Advances the capture of a zone by one side.</summary>
    /// <param name="team">The side that takes the zone, or holds it.</param>
    /// <param name="visitor">The side for which this step counts.</param>
    /// <param name="none">The value that stands for no side.</param>
    /// <param name="delta">Progress that this step adds in an empty zone.</param>
    /// <returns>True if the visitor is capturing the zone. False if the zone is already the visitor's, or the visitor is still undoing the
    /// enemy's capture.</returns>
    public static bool Step<TTeam>(ref float progress, ref TTeam team, TTeam visitor, TTeam none, float delta) where TTeam : struct, Enum
    {
        EqualityComparer<TTeam> same = EqualityComparer<TTeam>.Default;
        bool isTheirs = same.Equals(team, visitor);
        if (isTheirs && progress >= Taken)
            return false;

        bool isTaking = progress <= 0 || isTheirs || same.Equals(team, none);
        if (isTaking)
            team = visitor;
        progress = Math.Clamp(progress + (isTaking ? delta : -delta * RetreatSpeed), 0, Taken);
        return isTaking;
    }
}

/// <summary>The points of two sides that fight for zones.</summary>
public record struct ZoneScore(float Ours, float Theirs)
{
    /// <summary>Adds the points for held zones: each zone brings its side a point a second, and costs the other side one.</summary>
    public void AddZones(int ours, int theirs, float seconds)
    {
        float lead = (ours - theirs) * seconds;
        Ours = MathF.Max(Ours + lead, 0);
        Theirs = MathF.Max(Theirs - lead, 0);
    }

    /// <summary>Adds the points for a lost vehicle: the other side gets as many as the vehicle's rank.</summary>
    public void AddLoss(bool isOurs, int rank)
    {
        if (isOurs)
            Theirs += rank;
        else
            Ours += rank;
    }

    /// <summary>Whether one side holds all zones that are taken, which ends the battle.</summary>
    public static bool IsDomination(int ours, int theirs) => ours + theirs > 0 && (ours == 0 || theirs == 0);
}
