global using System.Numerics;
global using Vantrel.Core;
global using Vantrel.Engine;
