"""Writes the rows that it gets as JSON into the first sheet of a workbook, as another program would."""

import json
import sys

import openpyxl

workbook = openpyxl.Workbook()
for row in json.load(sys.stdin):
    workbook.active.append(row)
workbook.create_sheet("Otra").append(["no se lee"])
workbook.save(sys.argv[1])
