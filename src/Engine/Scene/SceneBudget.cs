namespace Vantrel.Engine;

/// <summary>Something costs more than whoever has built it may ask of others. What was made of it by then is to be removed.</summary>
public sealed class BudgetExceededException() : Exception("it takes more than its allowance");

/// <summary>
/// How much a thing that strangers have built may cost those who meet it, in pieces: an object is one, a component is one, and so are
/// 50 triangles each time that they are shown or met. As long as this is open, whatever comes into the scene on behalf of the one who
/// opened it is taken from it, whoever makes it and in whichever frame. It counts and does not measure: slow and fast computers agree.
/// </summary>
public sealed class SceneBudget : IDisposable
{
    /// <summary>What costs time as long as it stands.</summary>
    internal const int Watched = 10, Body = 3000;

    /// <summary>So many are a piece.</summary>
    internal const int Triangles = 50;

    private static readonly AsyncLocal<SceneBudget?> Newest = new();

    private readonly SceneBudget? _outer = Newest.Value;
    private readonly long _limit;
    private bool _isClosed;

    /// <summary>Opens it for this method and all that it awaits.</summary>
    public SceneBudget(long limit)
    {
        _limit = limit;
        Newest.Value = this;
    }

    public long Spent { get; private set; }

    /// <summary>What goes on behind the back of whoever has closed one costs nothing any more.</summary>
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

    /// <summary>Of this object alone, as it is now.</summary>
    public static long CostOf(SceneObject thing)
    {
        long pieces = 1;
        foreach (SceneComponent component in thing.ComponentList)
            pieces += component.Cost;
        return pieces;
    }

    /// <summary>Of this object and all below it.</summary>
    public static long CostOfTree(SceneObject top)
    {
        long pieces = CostOf(top);
        foreach (SceneComponent component in top.ComponentList)
            component.State |= ComponentState.Counted;
        foreach (Transform child in top.Transform.ChildList)
            pieces += CostOfTree(child.Object);
        return pieces;
    }

    /// <summary>To be called before making what would not fit in anyway.</summary>
    public static void ThrowIfOver(long pieces)
    {
        if (Open is { } open && open.Spent + pieces > open._limit)
            throw new BudgetExceededException();
    }

    /// <summary>To be called for what costs more than it shows in the scene, before it is made.</summary>
    public static void Charge(long pieces) => Open?.Take(pieces);

    /// <summary>Ends it when all has come. Throws if that was too much: whoever made the last thing may have kept it to himself.</summary>
    public void Close()
    {
        Dispose();
        Take(0);
    }

    /// <summary>Ends it and asks nothing, for when something else has gone wrong.</summary>
    public void Dispose()
    {
        _isClosed = true;
        Newest.Value = _outer;
    }

    /// <summary>A tree is about to enter the scene.</summary>
    internal static void TakeTree(SceneObject top)
    {
        if (Open is { } open)
            open.Take(CostOfTree(top));
    }

    /// <summary>A component has joined an object of the scene.</summary>
    internal static void Take(SceneComponent component)
    {
        if (Open is not { } open)
            return;

        component.State |= ComponentState.Counted;
        open.Take(component.Cost);
    }

    /// <summary>One that has been counted is about to show or meet another mesh.</summary>
    internal static void Take(Mesh? mesh) => Open?.Take(mesh?.Cost ?? 0);

    private void Take(long pieces)
    {
        Spent += pieces;
        if (Spent > _limit)
            throw new BudgetExceededException();
    }
}
