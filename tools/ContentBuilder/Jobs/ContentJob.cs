namespace Vantrel.ContentBuilder;

/// <summary>
/// One thing the builder makes: a vehicle's model, a map, a sound bank. It runs again if its result is missing, or if an input, the
/// version, the quality or a job it needs has changed.
/// </summary>
public abstract class ContentJob
{
    /// <summary>Unique, mostly with the kind in front: "vehicles/panther_g". This is what <c>--only</c> looks at.</summary>
    public abstract string Name { get; }

    /// <summary>Raise it when the same input gives another result. Otherwise, working copies keep the output of the old code.</summary>
    public abstract int Version { get; }

    /// <summary>All source files that influence the result.</summary>
    public virtual IReadOnlyList<string> Inputs => [];

    /// <summary>Jobs whose results this one uses.</summary>
    public virtual IReadOnlyList<ContentJob> Needs => [];

    /// <summary>Rough duration, for the order of the first build; afterwards the builder remembers how long it took.</summary>
    public virtual float TypicalSeconds => 1;

    /// <summary>Approximate maximum of the memory that the job uses.</summary>
    public virtual int Megabytes => 150;

    public abstract void Build(JobOutput output);
}
