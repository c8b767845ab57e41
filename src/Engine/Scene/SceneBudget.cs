namespace Vantrel.Engine;

/// <summary>
/// Thrown when content costs more than its <see cref="SceneBudget"/>. The caller must remove the part of the content that has already been
/// created.
/// </summary>
public sealed class BudgetExceededException() : Exception("it takes more than its allowance");

/// <summary>
/// Limits what content may cost, since players make some of it. Costs are counted in pieces: an object is one, a component is one or
/// more, and triangles count each time that they are shown or collide. While a budget is open, everything that enters the scene on
/// behalf of its opener is charged to it, whichever code creates it and in whichever frame. It counts and does not measure time, so slow and
/// fast computers agree.
/// </summary>
public sealed class SceneBudget : IDisposable
{
    /// <summary>Pieces for components that may take time in every frame, and for bodies.</summary>
    internal const int Watched = 10, Body = 3000;

    /// <summary>Triangles that cost one piece.</summary>
    internal const int Triangles = 50;

    private static readonly AsyncLocal<SceneBudget?> Newest = new();

    private readonly SceneBudget? _outer = Newest.Value;
    private readonly long _limit;
    private bool _isClosed;

    /// <summary>Opens the budget for the calling method and all that it awaits.</summary>
    public SceneBudget(long limit)
    {
        _limit = limit;
        Newest.Value = this;
    }

    public long Spent { get; private set; }

    /// <summary>The innermost open budget. Work that continues after its budget was closed is no longer charged to it.</summary>
    private static SceneBudget? Open
    {
        get
        {
            SceneBudget? open = Newest.Value;
            while (open is { _isClosed: true })
                open = open._outer;
            return open;
        }
    }

    /// <summary>Cost of this object alone, as it is now.</summary>
    public static long CostOf(SceneObject thing)
    {
        long pieces = 1;
        foreach (SceneComponent component in thing.ComponentList)
            pieces += component.Cost;
        return pieces;
    }

    /// <summary>Cost of this object and all below it.</summary>
    public static long CostOfTree(SceneObject top)
    {
        long pieces = CostOf(top);
        foreach (SceneComponent component in top.ComponentList)
            component.State |= ComponentState.Counted;
        foreach (Transform child in top.Transform.ChildList)
            pieces += CostOfTree(child.Object);
        return pieces;
    }

    /// <summary>Throws if this many pieces would exceed the budget. Call it before creating them.</summary>
    public static void ThrowIfOver(long pieces)
    {
        if (Open is { } open && open.Spent + pieces > open._limit)
            throw new BudgetExceededException();
    }

    /// <summary>Charges content that costs more than its objects in the scene show.</summary>
    public static void Charge(long pieces) => Open?.Take(pieces);

    /// <summary>
    /// Ends the budget when all content has arrived. Throws if it was exceeded: code that created the last part may have swallowed the
    /// exception.
    /// </summary>
    public void Close()
    {
        Dispose();
        Take(0);
    }

    /// <summary>Ends the budget without a check.</summary>
    public void Dispose()
    {
        _isClosed = true;
        Newest.Value = _outer;
    }

    /// <summary>Charges a tree that is about to enter the scene.</summary>
    internal static void TakeTree(SceneObject top)
    {
        if (Open is { } open)
            open.Take(CostOfTree(top));
    }

    /// <summary>Charges a component that has joined an object of the scene.</summary>
    internal static void Take(SceneComponent component)
    {
        if (Open is not { } open)
            return;

        component.State |= ComponentState.Counted;
        open.Take(component.Cost);
    }

    /// <summary>Charges another mesh, which a component that has been counted is about to show or collide with.</summary>
    internal static void Take(Mesh? mesh) => Open?.Take(mesh?.Cost ?? 0);

    private void Take(long pieces)
    {
        Spent += pieces;
        if (Spent > _limit)
            throw new BudgetExceededException();
    }
}
