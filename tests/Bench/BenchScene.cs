using Vantrel.Engine;

namespace Vantrel.Bench;

/// <summary>Something to look at and to measure. <c>dotnet run -c Release --project tests/Bench NAME</c> opens it.</summary>
public abstract class BenchScene
{
    /// <summary>What it is called on the command line; its figures begin with it.</summary>
    public abstract string Name { get; }

    /// <summary>One line for the list of scenes.</summary>
    public abstract string Summary { get; }

    /// <summary>Fills the scene. Runs once, before the first frame.</summary>
    public abstract void Build();

    /// <summary>Adds the scene's own figures to those that every scene has.</summary>
    public virtual void Report(Figures figures) { }
}
