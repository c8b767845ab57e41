namespace Vantrel.Core;

/// <summary>A part of the requested type in the scene. All three values are null if there is no such part.</summary>
public readonly record struct FoundPart<TData, TRef>(DIYRuntimeBindingData? Binding, TData? Data, TRef? Reference) where TData : class where TRef : class;

// Finds parts of a design by type. Derived types are included unless stated otherwise.
public static partial class DIYCreateVehicleUtil
{
    public static List<FoundPart<TData, TRef>> FindDataList<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        [.. Find<TData, TRef>(bindings)];

    /// <summary>The first part that is marked as the main one.</summary>
    public static FoundPart<TData, TRef> FindMainData<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        Find<TData, TRef>(bindings).FirstOrDefault(static part => part.Binding!.rule.isMain);

    /// <summary>The parts that are not marked as the main one.</summary>
    public static List<FoundPart<TData, TRef>> FindSubDataList<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class =>
        [.. Find<TData, TRef>(bindings).Where(static part => !part.Binding!.rule.isMain)];

    /// <summary>The installed parts of exactly this type that a design uses. The vehicle need not be assembled.</summary>
    public static Dictionary<DIYUserDefined.Rule, T> GetDataListFromUserDefined<T>(DIYUserDefined userDefined) where T : DIYBaseData
    {
        var found = new Dictionary<DIYUserDefined.Rule, T>();
        foreach (DIYUserDefined.Rule rule in userDefined.rules)
        {
            if (DIYDataManager.Instance.GetData(rule.itemGuid) is T data && data.GetType() == typeof(T))
                found[rule] = data;
        }

        return found;
    }

    private static IEnumerable<FoundPart<TData, TRef>> Find<TData, TRef>(IEnumerable<DIYRuntimeBindingData> bindings) where TData : class where TRef : class
    {
        foreach (DIYRuntimeBindingData binding in bindings)
        {
            if (binding.baseData is TData data && binding.reference is TRef reference)
                yield return new FoundPart<TData, TRef>(binding, data, reference);
        }
    }
}
