namespace Vantrel.Engine;

/// <summary>
/// Lets files name this class. The name is a promise to every file that holds it: renaming the class is free, changing the
/// name is not. The first of several names is the one that is written.
/// </summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true, Inherited = false)]
public sealed class StoredNameAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}
