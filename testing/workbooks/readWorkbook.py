"""Prints what openpyxl finds in a workbook, as JSON."""

import datetime
import json
import sys

import openpyxl


def plain(value):
    return value.isoformat() if isinstance(value, (datetime.datetime, datetime.date)) else value


def rows(sheet):
    return [[plain(cell) for cell in row] for row in sheet.iter_rows(values_only=True)]


def chart(drawn):
    return {
        "kind": type(drawn).__name__,
        "title": drawn.title.tx.rich.p[0].r[0].t,
        "legend": drawn.legend.position if drawn.legend else None,
        "series": [[one.tx.strRef.f, one.cat.strRef.f, one.val.numRef.f] for one in drawn.series],
    }


def formats(sheet):
    return {cell.coordinate: cell.number_format for row in sheet.iter_rows() for cell in row if cell.value is not None}


formulas = openpyxl.load_workbook(sys.argv[1])
results = openpyxl.load_workbook(sys.argv[1], data_only=True)
print(
    json.dumps(
        {
            "title": formulas.properties.title,
            "sheets": [
                {
                    "name": sheet.title,
                    "isHidden": sheet.sheet_state == "hidden",
                    "rows": rows(sheet),
                    "results": rows(results[sheet.title]),
                    "formats": formats(sheet),
                    "firstScrollingCell": sheet.freeze_panes,
                    "tables": [
                        {
                            "range": table.ref,
                            "filters": table.autoFilter.ref,
                            "columns": table.column_names,
                        }
                        for table in sheet.tables.values()
                    ],
                    "lists": [[str(rule.sqref), rule.formula1] for rule in sheet.data_validations.dataValidation],
                    "charts": [chart(drawn) for drawn in sheet._charts],
                }
                for sheet in formulas
            ],
        }
    )
)
